#include "sdk/common/more/EditorPrefs.h"

#include "base/Types.h"

RECORD(Kelvora::PackageManagerPrefs, (DividerPosition, As("dividerPosition")))
RECORD(Kelvora::CommonSettingsDialogPrefs, (DividerPosition, As("dividerPosition")))
RECORD(Kelvora::PackageCatalogRepo, (Name, As("name")), (Legacy, As("legacy")))
RECORD(Kelvora::PackageCatalogPrefs, (RepositoryApiUri, As("repositoryApiUri")),
       (HttpTimeout, As("httpTimeout")), (Repos, As("repos")),
       (IncludePrereleaseVersions, As("includePrereleaseVersions")))
RECORD(Kelvora::EnginePackage, (Name, As("name")), (Version, As("version")))
RECORD(Kelvora::UltToolPrefs, (ExcludedList, As("excludedPackages")), (MatchList, As("matchPackages")),
       (UseExcludeList, As("useExclude")))
RECORD(Kelvora::CommonEditorPrefs, (PackageManager, As("packageManager")),
       (SettingsDialog, As("settingDialog")), (PackageCatalog, As("packageCatalog")),
       (UltTool, As("ultTool")), (Version, As("version")))
