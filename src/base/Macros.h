#pragma once

// Applies a macro to each argument: FOR_EACH(M, a, b) is M(a) M(b). Up to 340 arguments.
#define QV_PARENS ()
#define QV_EXPAND(...) QV_EXPAND4(QV_EXPAND4(QV_EXPAND4(QV_EXPAND4(__VA_ARGS__))))
#define QV_EXPAND4(...) QV_EXPAND3(QV_EXPAND3(QV_EXPAND3(QV_EXPAND3(__VA_ARGS__))))
#define QV_EXPAND3(...) QV_EXPAND2(QV_EXPAND2(QV_EXPAND2(QV_EXPAND2(__VA_ARGS__))))
#define QV_EXPAND2(...) QV_EXPAND1(QV_EXPAND1(QV_EXPAND1(QV_EXPAND1(__VA_ARGS__))))
#define QV_EXPAND1(...) __VA_ARGS__
#define FOR_EACH(macro, ...) __VA_OPT__(QV_EXPAND(QV_FOR_EACH_STEP(macro, __VA_ARGS__)))
#define QV_FOR_EACH_STEP(macro, first, ...) \
  macro(first) __VA_OPT__(QV_FOR_EACH_AGAIN QV_PARENS(macro, __VA_ARGS__))
#define QV_FOR_EACH_AGAIN() QV_FOR_EACH_STEP

#define QV_JOIN(a, b) QV_JOIN2(a, b)
#define QV_JOIN2(a, b) a##b

// 1 when x is written in parentheses, else 0.
#define QV_IN_PARENS(x) QV_SECOND(QV_PARENS_PROBE x, 0, )
#define QV_PARENS_PROBE(...) ~, 1,
#define QV_SECOND(...) QV_SECOND2(__VA_ARGS__)
#define QV_SECOND2(first, second, ...) second
