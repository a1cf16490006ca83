const MOST = 100;

/** The part of a list that one answer holds. A caller who asks for more gets no more than this. */
export function pageOf<Item>(
  all: readonly Item[],
  { pageSize, pageToken }: { pageSize: number; pageToken: string },
) {
  const from = Number(pageToken) || 0;
  const to = from + Math.min(pageSize || MOST, MOST);
  return { page: all.slice(from, to), nextPageToken: to < all.length ? `${to}` : '' };
}
