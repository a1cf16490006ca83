/**
 * Content that isn't ours stands in frames. Each frame has a host name, and so a process, of its own; without a
 * right to its own origin it has no storage either, and sees neither the app nor its neighbours.
 */

/** What each kind may do, by its scheme. None of them opens windows or dialogs, downloads, or moves the app's page. */
export const CONTENT_SANDBOX = {
  'tamb-canvas': 'allow-scripts allow-pointer-lock',
  'tamb-mcp-app': 'allow-scripts allow-forms',
  'tamb-visualization': 'allow-scripts',
  'tamb-html-preview': 'allow-scripts',
} as const;

export type ContentScheme = keyof typeof CONTENT_SANDBOX;

export const isContentScheme = (name: string): name is ContentScheme => Object.hasOwn(CONTENT_SANDBOX, name);

/** Null for an address of any other scheme. */
export function contentSchemeIn(address: string): ContentScheme | null {
  const [, name = ''] = /^([a-z-]+):\/\//.exec(address) ?? [];
  return isContentScheme(name) ? name : null;
}

/** Where a frame finds this content. `id` is the frame's own: 24 random hexadecimal digits. */
export function frameAddressOf(address: string, id: string): string {
  const scheme = contentSchemeIn(address);
  if (!scheme) throw new TypeError(`${address} can't be shown in a content frame`);
  return `https://${scheme}-${id}.invalid/${address.slice(scheme.length + '://'.length)}`;
}

const FRAME_ADDRESS = /^https:\/\/([a-z-]+)-[\da-f]{24}\.invalid\/(.*)$/s;

export interface FramedContent {
  scheme: ContentScheme;
  /** In the form of its scheme. */
  address: string;
}

/** The reverse of `frameAddressOf`. Null for whatever isn't the address of a content frame. */
export function contentIn(frameAddress: string): FramedContent | null {
  const [, scheme = '', rest = ''] = FRAME_ADDRESS.exec(frameAddress) ?? [];
  return isContentScheme(scheme) ? { scheme, address: `${scheme}://${rest}` } : null;
}
