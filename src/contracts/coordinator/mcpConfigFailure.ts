import { isUnknownRecord } from '../../foundation/validate/records.ts';

/** Why a connector's settings were not taken. */
export type McpConfigFailure =
  | { kind: 'account_required' | 'team_required' | 'team_policy_unavailable' | 'settings_changed' }
  | { kind: 'unknown_plugin'; pluginId: string }
  | {
      kind: 'missing_required_fields';
      pluginName: string;
      fields: { label: string; key: string }[];
    };

export function parseMcpConfigFailure(value: unknown): McpConfigFailure | undefined {
  if (!isUnknownRecord(value)) return undefined;
  const { kind, pluginId, pluginName, fields } = value;
  switch (kind) {
    case 'account_required':
    case 'team_required':
    case 'team_policy_unavailable':
    case 'settings_changed':
      return { kind };
    case 'unknown_plugin':
      return typeof pluginId === 'string' ? { kind, pluginId } : undefined;
    case 'missing_required_fields':
      return typeof pluginName === 'string' && Array.isArray(fields) && fields.every(isField)
        ? { kind, pluginName, fields: fields.map(({ label, key }) => ({ label, key })) }
        : undefined;
    default:
      return undefined;
  }
}

const isField = (value: unknown): value is { label: string; key: string } =>
  isUnknownRecord(value) && typeof value.label === 'string' && typeof value.key === 'string';
