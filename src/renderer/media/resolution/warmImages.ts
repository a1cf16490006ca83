export interface PaintIdentity {
  entryId: string;
  seq?: number;
  presentation: 'group' | 'standalone';
}

const keyOf = ({ entryId, seq }: PaintIdentity) => (seq === undefined ? entryId : `${entryId}@${seq}`);

/** Keeps the latest pictures decoded, so that a row that is mounted again paints at once. */
export function createImageWarmCache(capacity = 48) {
  const images = new Map<string, HTMLImageElement>();
  const paints = new Map<string, { url: string; presentation: PaintIdentity['presentation'] }>();

  function putLast<T>(map: Map<string, T>, key: string, value: T): void {
    map.delete(key);
    map.set(key, value);
    for (const oldest of map.keys()) {
      if (map.size <= capacity) break;
      map.delete(oldest);
    }
  }
  const release = (url: string) => void images.delete(url);

  return {
    /** Keeps one picture for a row: a new picture replaces the last one. */
    row() {
      let held: string | undefined;
      return (url: string) => {
        if (held !== undefined && held !== url) release(held);
        held = url;
        putLast(images, url, images.get(url) ?? Object.assign(new Image(), { src: url }));
      };
    },
    release,
    recordPaint(entry: PaintIdentity, url: string) {
      paints.delete(entry.entryId);
      putLast(paints, keyOf(entry), { url, presentation: entry.presentation });
    },
    /** Keeps a picture that stood alone from flashing when a second one turns it into a group. */
    retainedPaintSource(entry: PaintIdentity): string | undefined {
      const paint = paints.get(keyOf(entry)) ?? paints.get(entry.entryId);
      const hasMoved = entry.presentation === 'group' && paint?.presentation === 'standalone';
      return hasMoved && images.has(paint.url) ? paint.url : undefined;
    },
    /** Returns a function that empties the cache. */
    open: () => () => {
      images.clear();
      paints.clear();
    },
  };
}
