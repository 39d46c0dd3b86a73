/*
 * Types what templates may use on every component: the permission checks, the shared helpers,
 * routes, the store and the permission directive.
 */
import type { common } from '@/common/common'
import type { config } from '@/common/config'
import type { constant } from '@/common/constant'
import type { checks } from '@/app/authorize'
import type { PermissionCode } from '@/common/permissions'
import type { routes } from '@/common/routes'
import type { appStore } from '@/store'
import type { Directive } from 'vue'

type Checks = typeof checks

/**
 * The imports above make this an addition to vue's types, not a replacement.
 */
declare module 'vue' {
  interface ComponentCustomProperties extends Checks {
    $common: typeof common
    $config: typeof config
    $constant: typeof constant
    $r: typeof routes
    $store: typeof appStore
  }
  interface GlobalDirectives {
    vPermission: Directive<HTMLElement, PermissionCode | PermissionCode[]>
  }
}
