import { createRequire } from 'node:module';
import { errorLogTag } from '../foundation/errors/errorText.ts';
import { isUnknownRecord } from '../foundation/validate/records.ts';

export type NativeLoad<Native> =
  { kind: 'loaded'; native: Native } | { kind: 'unsupported' | 'failed'; loadError: string };

/** Loads a module that is shipped beside the app on macOS only. Its answers are for the caller to check. */
export function loadMacModule<Native extends object>(
  platform: string,
  name: string,
  functions: readonly (keyof Native & string)[],
): NativeLoad<Native> {
  if (platform !== 'darwin') return { kind: 'unsupported', loadError: 'unsupported' };
  const isNative = (value: unknown): value is Native =>
    isUnknownRecord(value) && functions.every((member) => typeof value[member] === 'function');
  try {
    const native: unknown = createRequire(import.meta.url)(name);
    return isNative(native)
      ? { kind: 'loaded', native }
      : { kind: 'failed', loadError: 'unexpected-exports' };
  } catch (error) {
    return { kind: 'failed', loadError: errorLogTag(error) };
  }
}
