/** The one door to `src/`: calculations and tables that phone and backend share. */
export { constant } from '../src/common/constant.ts'
export { pageThemes } from '../src/common/pageThemes.ts'
export { PermissionCatalog, UnlistedPermissions, type PermissionCode } from '../src/common/permissions.ts'
export { tableColumnPresets } from '../src/common/tableColumns.ts'
export { TRANSIENT_WORDS } from '../src/common/http/transient.ts'
export { masked } from '../src/common/log.ts'
export { isCaptcha, isMobile, isSmsCode, passwordFault, usernameFault } from '../src/common/credentials.ts'
