import { isPlainRecord } from '../../../../../foundation/validate/records.ts';
import type { DiagramSource } from './syntaxError.ts';

/** What the source sets for its own kind. */
export function settingsOf({ config }: Pick<DiagramSource, 'config'>, kind: string): Record<string, unknown> {
  const settings = Object.hasOwn(config, kind) ? config[kind] : undefined;
  return isPlainRecord(settings) ? settings : {};
}
