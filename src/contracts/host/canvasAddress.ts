import { parseAgentStoreId } from '../../foundation/model/bots/agentStores.ts';
import { parseCanvasId } from '../../foundation/model/bots/canvasId.ts';
import type { CanvasLocator } from './pages.ts';

// Where the frame of a canvas finds its document. Pages build these addresses, and the host reads them.

export const TAMB_CANVAS_SCHEME = 'tamb-canvas';
const HOST = 'canvas';

export type CanvasTheme = 'light' | 'dark';
/** On a card, or in the large view. */
export type CanvasLayout = 'card' | 'stage';

export interface CanvasAddress {
  locator: CanvasLocator;
  theme: CanvasTheme;
  layout: CanvasLayout;
  /** The group chat in which the canvas is shown. */
  groupChatId?: string;
  /** A new revision asks for what the canvas has become since. */
  revision?: string;
  /** The part of the canvas that is shown alone. */
  widgetId?: string;
}

/** Names a revision or a widget. */
const TOKEN = /^[\w-]{1,64}$/;

export function buildCanvasUrl(
  locator: CanvasLocator,
  theme: CanvasTheme,
  groupChatId: string | null = null,
  revision: string | null = null,
  widgetId: string | null = null,
  layout: CanvasLayout = 'card',
): string {
  const isOwn = locator.kind === 'active-user-store';
  const path = isOwn ? 'user' : `store/${encodeURIComponent(locator.storeId)}`;
  const query = [
    `theme=${theme}`,
    groupChatId !== null && !isOwn && `room=${encodeURIComponent(groupChatId)}`,
    revision !== null && `rev=${revision}`,
    layout === 'stage' && 'webgl=stage',
    widgetId !== null && `widget=${widgetId}`,
  ];
  return `${TAMB_CANVAS_SCHEME}://${HOST}/${path}/${locator.canvasId}?${query.filter(Boolean).join('&')}`;
}

function locatorIn(path: string): CanvasLocator | null {
  const [root, kind, ...ids] = path.split('/');
  const id = parseCanvasId(ids.at(-1) ?? '');
  if (root !== '' || !id.ok) return null;
  if (kind === 'user' && ids.length === 1) return { kind: 'active-user-store', canvasId: id.value };
  const storeId = parseAgentStoreId(ids[0]);
  return kind === 'store' && ids.length === 2 && storeId
    ? { kind: 'store', storeId, canvasId: id.value }
    : null;
}

/** Null unless the text is exactly what `buildCanvasUrl` writes. */
export function parseCanvasUrl(text: string): CanvasAddress | null {
  const url = URL.parse(text);
  if (url?.protocol !== `${TAMB_CANVAS_SCHEME}:` || url.host !== HOST) return null;
  if (url.username || url.password || url.hash) return null;
  const locator = locatorIn(url.pathname);
  const read = (name: string) => url.searchParams.get(name);
  const [theme, revision, widgetId] = [read('theme'), read('rev'), read('widget')];
  const group = parseCanvasId(read('room') ?? '');
  if (!locator || (theme !== 'light' && theme !== 'dark')) return null;
  if ([revision, widgetId].some((token) => token !== null && !TOKEN.test(token))) return null;

  const layout = read('webgl') === 'stage' ? 'stage' : 'card';
  const groupChatId = group.ok ? group.value : null;
  const rebuilt = buildCanvasUrl(locator, theme, groupChatId, revision, widgetId, layout);
  if (URL.parse(rebuilt)?.search !== url.search) return null;
  return {
    locator,
    theme,
    layout,
    ...(groupChatId !== null && { groupChatId }),
    ...(revision !== null && { revision }),
    ...(widgetId !== null && { widgetId }),
  };
}
