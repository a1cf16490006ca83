import { mapValues } from '../../mapValues.ts';
import { isOneOf, isUnknownRecord } from '../../validate/records.ts';

/** What a Bot may do with a connector's tool; `auto_review` leaves it to the user's rules. */
export const TOOL_PERMISSION_LEVELS = ['auto_review', 'always_allow', 'needs_approval', 'blocked'] as const;
export type ToolPermissionLevel = (typeof TOOL_PERMISSION_LEVELS)[number];

export interface ToolPermissionPolicy {
  tools: Readonly<Record<string, ToolPermissionLevel>>;
  /** For tools that have no level of their own. */
  reads?: ToolPermissionLevel;
  writes?: ToolPermissionLevel;
}

export interface ToolPermissions {
  scopes: Readonly<Record<string, ToolPermissionPolicy>>;
}

/** The stored form may hold more than this build understands. */
export interface StoredToolPermissions {
  readonly scopes: Readonly<Record<string, unknown>>;
  readonly [member: string]: unknown;
}

export const parseToolPermissions = (stored: StoredToolPermissions): ToolPermissions => ({
  scopes: mapValues(stored.scopes, (policy) => {
    const { tools, reads, writes } = isUnknownRecord(policy) ? policy : {};
    return {
      tools: mapValues(isUnknownRecord(tools) ? tools : {}, levelOf),
      // A level from a later build must not read as a freer one.
      ...(reads !== undefined && { reads: levelOf(reads) }),
      ...(writes !== undefined && { writes: levelOf(writes) }),
    };
  }),
});

/** Members that this build doesn't know stay with the scopes that remain. */
export const mergeToolPermissions = (
  stored: StoredToolPermissions | undefined,
  { scopes }: ToolPermissions,
): StoredToolPermissions => ({
  ...stored,
  scopes: mapValues(scopes, (policy, scope) => {
    const known = stored && Object.hasOwn(stored.scopes, scope) ? stored.scopes[scope] : {};
    return { ...(isUnknownRecord(known) && known), reads: undefined, writes: undefined, ...policy };
  }),
});

const levelOf = (value: unknown): ToolPermissionLevel =>
  isOneOf(TOOL_PERMISSION_LEVELS, value) ? value : 'needs_approval';
