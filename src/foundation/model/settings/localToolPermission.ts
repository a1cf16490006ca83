import { isOneOf } from '../../validate/records.ts';

/** How freely Bots may use the tools of a computer. */
export const LOCAL_TOOL_PERMISSIONS = ['ask', 'always', 'never'] as const;

export type LocalToolPermission = (typeof LOCAL_TOOL_PERMISSIONS)[number];

export const TAMB_DEFAULT_LOCAL_TOOL_PERMISSION: LocalToolPermission = 'ask';

export const isTambLocalToolPermission = (value: unknown): value is LocalToolPermission =>
  isOneOf(LOCAL_TOOL_PERMISSIONS, value);

const freedoms: readonly LocalToolPermission[] = ['never', 'ask', 'always'];

/** The permission, limited by the team's ceiling. */
export const resolveTambLocalToolPermission = (
  permission: LocalToolPermission,
  ceiling: LocalToolPermission | undefined,
): LocalToolPermission =>
  ceiling && freedoms.indexOf(ceiling) < freedoms.indexOf(permission) ? ceiling : permission;

/** Whether the team's ceiling takes this choice away. */
export const isTambLocalToolPermissionAdminEnforced = (
  permission: LocalToolPermission,
  ceiling: LocalToolPermission | undefined,
): boolean => resolveTambLocalToolPermission(permission, ceiling) !== permission;
