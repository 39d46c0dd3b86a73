import { PermissionCatalog, PermissionMenus, type ModuleGroups } from '@/common/permissions'

/** The rows of one tab of the role editor with their boxes, in the order of the catalogue. */
export const menusOf = ({ children }: Pick<(typeof ModuleGroups)[number], 'children'>) =>
  PermissionMenus.filter(({ menu_id }) => children.includes(menu_id)).map(({ menu_id, name, permissions }) => ({
    menu_id,
    name,
    boxes: PermissionCatalog.filter(({ code }) => permissions.includes(code)).map(({ code, name }) => ({
      name: code,
      label: name,
    })),
  }))
