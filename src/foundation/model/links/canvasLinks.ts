import { outsideAddresses } from '../addresses/outsideAddresses.ts';
import { parseAgentStoreId } from '../bots/agentStores.ts';
import { parseCanvasId } from '../bots/canvasId.ts';

const PATH = '/canvas/';
const [ownHost, shortHost] = [
  new URL(outsideAddresses.website).host,
  new URL(outsideAddresses.documents).host,
];

export interface CanvasWebLink {
  url: URL;
  locator: { kind: 'store'; storeId: string; canvasId: string };
}

export const canvasLinkOf = (storeId: string, canvasId: string): string =>
  `${outsideAddresses.website}${PATH}${storeId}/${canvasId}`;

export function parseCanvasWebLink(text: string): CanvasWebLink | null {
  // This runs for every link of every message.
  if (!text.includes(PATH)) return null;
  const url = URL.parse(text.trim());
  if (url?.protocol !== 'https:' || (url.host !== ownHost && url.host !== shortHost)) return null;
  if (url.username || url.password) return null;
  const [, , store, canvas, ...more] = url.pathname.split('/');
  const storeId = parseAgentStoreId(store);
  const canvasId = parseCanvasId(canvas ?? '');
  if (!url.pathname.startsWith(PATH) || more.length > 0 || !storeId || !canvasId.ok) return null;
  return { url, locator: { kind: 'store', storeId, canvasId: canvasId.value } };
}
