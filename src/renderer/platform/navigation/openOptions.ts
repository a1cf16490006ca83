import type { OpenDisposition } from './entrypointHandlers.ts';
import type { OpenAsTabOptions } from './tilesets/openInRow.ts';

export interface OpenOptions extends OpenAsTabOptions {
  readonly disposition?: OpenDisposition | undefined;
}

/** Says which pane a disposition means, unless the caller chose one. */
export function normalizeOpenOptions(options: OpenOptions = {}): OpenOptions {
  const { disposition, pane, reveal, preview, key, history } = options;
  if (disposition === undefined || disposition === 'here' || (pane && pane !== 'focused')) return options;
  const side = disposition === 'side' ? { side: 'right' as const } : {};
  return { reveal, preview, key, history, disposition, pane: 'new', ...side };
}
