import { parseJsonOrUndefined } from '../../../foundation/validate/json.ts';
import { isUnknownRecord } from '../../../foundation/validate/records.ts';

/**
 * The account's own servers by name, as stored. Each entry is to be checked by itself: another build may have written
 * one that this one doesn't understand. Null for a text that holds no servers at all.
 */
export function storedServersIn(configJson: string): Readonly<Record<string, unknown>> | null {
  if (configJson.trim() === '') return {};
  const config = parseJsonOrUndefined(configJson);
  return isUnknownRecord(config) && isUnknownRecord(config.mcpServers) ? config.mcpServers : null;
}
