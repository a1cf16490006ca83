import { isOneOf } from '../../../foundation/validate/records.ts';
import { MEDIA_SCHEME } from '../../../main-core/windows/appSchemes.ts';

const sources = ['backend', 'store', 'box', 'local'] as const;
export type MediaSource = (typeof sources)[number];

/** `tamb-media://media/box/agents/ada/film.mp4?account=…`: where the media lie, and who may see them. */
export interface MediaAddress {
  source: MediaSource;
  /** Decoded, from its first slash on. */
  path: string;
  search: URLSearchParams;
  accountToken: string | null;
}

export function readMediaAddress(url: string): MediaAddress | null {
  const parsed = URL.parse(url);
  if (parsed?.protocol !== `${MEDIA_SCHEME}:` || !isOneOf(['image', 'media'], parsed.hostname)) return null;
  const [, source, rest] = /^\/([a-z]+)(\/.*)$/s.exec(parsed.pathname) ?? [];
  if (!isOneOf(sources, source) || rest === undefined) return null;
  const search = new URLSearchParams(parsed.search);
  const accountToken = search.get('account');
  search.delete('account');
  try {
    return { source, path: decodeURIComponent(rest), search, accountToken };
  } catch {
    return null;
  }
}

export function writeMediaAddress(
  kind: 'image' | 'media',
  { source, path, accountToken }: Pick<MediaAddress, 'source' | 'path' | 'accountToken'>,
): string {
  const encoded = path.split('/').map(encodeURIComponent).join('/');
  const query = accountToken === null ? '' : `?account=${encodeURIComponent(accountToken)}`;
  return `${MEDIA_SCHEME}://${kind}/${source}${encoded}${query}`;
}
