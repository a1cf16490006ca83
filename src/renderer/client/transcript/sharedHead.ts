type List = readonly object[];

/** The history that a merged list begins with. It is the same object for as long as only the newest entries change. */
const heads = new WeakMap<List, List>();

export function noteHead(list: List, head: List): void {
  heads.set(list, head);
}

/** At least so many objects two lists have in common at their beginning. Nobody has to compare them. */
export function sharedHeadLength(one: List, other: List): number {
  const head = heads.get(one);
  return head !== undefined && head === heads.get(other) ? head.length : 0;
}
