const MOST = 100;

/** One page of a list, with at most `MOST` items, whatever the caller asks for. */
export function pageOf<Item>(
  all: readonly Item[],
  { pageSize, pageToken }: { pageSize: number; pageToken: string },
) {
  const from = Number(pageToken) || 0;
  const to = from + Math.min(pageSize || MOST, MOST);
  return { page: all.slice(from, to), nextPageToken: to < all.length ? `${to}` : '' };
}
