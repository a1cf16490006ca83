interface RowPlace {
  /** Made of display positions, such as "0.3.1". */
  id: string;
  depth: number;
  /** The index of the container's row; -1 for the root. */
  parentIndex: number;
}

/** A number as the file writes it, where this program would have to round it or write it otherwise. */
export class WrittenNumber {
  readonly digits: string;
  constructor(digits: string) {
    this.digits = digits;
  }
}

export type JsonLeaf = string | number | boolean | null | WrittenNumber;
type JsonContainer = readonly FileJson[] | { readonly [key: string]: FileJson };
export type FileJson = JsonLeaf | JsonContainer;

export type JsonContainerRow = RowPlace & {
  kind: 'container';
  /** Null for the root. */
  name: string | null;
  isList: boolean;
  childCount: number;
  isExpanded: boolean;
};
/** Has only the start of a long text. */
export type JsonLeafRow = RowPlace & { kind: 'leaf'; name: string | null; value: JsonLeaf };
/** Stands for the children that aren't shown. */
export type JsonMoreRow = RowPlace & { kind: 'more'; containerId: string; hiddenCount: number };
export type JsonRow = JsonContainerRow | JsonLeafRow | JsonMoreRow;

export const ROOT_ID = '0';

/** How deep a file is unfolded at first. */
const DEFAULT_DEPTH = 2;

/** Only the start of longer texts is shown. */
export const MOST_CHARACTERS = 10_000;

/** How many children a container shows at first. */
export const CHILD_LIMIT = 1000;

const isContainer = (value: FileJson): value is JsonContainer =>
  typeof value === 'object' && value !== null && !(value instanceof WrittenNumber);

const isList = (value: FileJson): value is readonly FileJson[] => Array.isArray(value);

const childCountOf = (value: JsonContainer): number =>
  isList(value) ? value.length : Object.keys(value).length;

function jsonEntries(value: FileJson, limit = Infinity): [key: string, child: FileJson][] {
  const entries: [string, FileJson][] = [];
  if (!isContainer(value)) return entries;
  const add = (key: string, child: FileJson | undefined) => child !== undefined && entries.push([key, child]);
  if (isList(value)) value.slice(0, limit).forEach((child, index) => add(String(index), child));
  else
    for (const key in value) {
      if (entries.length >= limit) break;
      if (Object.hasOwn(value, key)) add(key, value[key]);
    }
  return entries;
}

export interface JsonTreeState {
  /** What the user has folded or unfolded, by row id. */
  expanded: ReadonlyMap<string, boolean>;
  /** Containers of which more children are shown than at first. */
  childLimits: ReadonlyMap<string, number>;
}

export const untouchedTree: JsonTreeState = { expanded: new Map(), childLimits: new Map() };

type Item = (RowPlace & { name: string | null; value: FileJson }) | JsonMoreRow;

/** The rows from top to bottom. With a stack instead of recursion, it can go as deep as any file. */
export function flattenJsonTree(
  root: FileJson,
  { expanded, childLimits }: JsonTreeState,
  defaultDepth = DEFAULT_DEPTH,
): JsonRow[] {
  const rows: JsonRow[] = [];
  const stack: Item[] = [{ id: ROOT_ID, name: null, value: root, depth: 0, parentIndex: -1 }];
  for (let item; (item = stack.pop()); ) {
    if ('kind' in item) {
      rows.push(item);
      continue;
    }
    const { value, ...place } = item;
    const { id, depth } = place;
    if (!isContainer(value)) {
      const isLong = typeof value === 'string' && value.length > MOST_CHARACTERS;
      rows.push({ kind: 'leaf', ...place, value: isLong ? value.slice(0, MOST_CHARACTERS + 1) : value });
      continue;
    }
    const childCount = childCountOf(value);
    const isExpanded = expanded.get(id) ?? depth < defaultDepth;
    const parentIndex = rows.length;
    rows.push({ kind: 'container', ...place, isList: isList(value), childCount, isExpanded });
    if (!isExpanded) continue;
    const children = jsonEntries(value, childLimits.get(id) ?? CHILD_LIMIT);
    const below = { depth: depth + 1, parentIndex };
    if (childCount > children.length)
      stack.push({
        kind: 'more',
        id: `${id}.more`,
        containerId: id,
        ...below,
        hiddenCount: childCount - children.length,
      });
    for (let index = children.length - 1; index >= 0; index--) {
      const [name, child] = children[index]!;
      stack.push({ id: `${id}.${index}`, name, value: child, ...below });
    }
  }
  return rows;
}
