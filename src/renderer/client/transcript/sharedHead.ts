type List = readonly object[];

/** The history that a merged list begins with. It is the same object for as long as only the newest entries change. */
const heads = new WeakMap<List, List>();

export function noteHead(list: List, head: List): void {
  heads.set(list, head);
}

/** How many objects two lists surely share at their beginning, found without comparing them. */
export function sharedHeadLength(one: List, other: List): number {
  const head = heads.get(one);
  return head !== undefined && head === heads.get(other) ? head.length : 0;
}
