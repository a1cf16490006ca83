/**
 * Gives the list that a write leaves behind. When the write fails, the list is read: its answer may have been lost, or
 * somebody else may have done the same before. What stands there as it was wanted is no failure.
 */
export async function orAsListed<Item>(
  write: Promise<Item[]>,
  read: () => Promise<Item[]>,
  isAsWanted: (list: readonly Item[]) => boolean,
): Promise<Item[]> {
  try {
    return await write;
  } catch (error) {
    const list = await read().catch(() => null);
    if (!list || !isAsWanted(list)) throw error;
    return list;
  }
}
