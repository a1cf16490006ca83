import { clamp } from '../../../../foundation/clamp.ts';
import { type EntrypointLink, linkKey, linksEqual } from '../entrypointLink.ts';
import {
  activeTab,
  createPane,
  indexOfTab,
  marked,
  type OpenTabOptions,
  openTabInPane,
  type Pane,
  previewMarkOf,
  removeTab,
  reorderTab,
  replaceTab,
  withActive,
} from './pane.ts';

export type Side = 'left' | 'right' | 'top' | 'bottom';

export interface Split {
  readonly kind: 'split';
  readonly direction: 'row' | 'column';
  /** The first child's share. Absent for halves. */
  readonly ratio?: number;
  readonly children: readonly [PaneNode, PaneNode];
}

/**
 * How a tileset divides its room. No function here changes a tree, and one that has nothing to change gives back the
 * tree it got: callers compare the two to know whether anything happened.
 */
export type PaneNode = Pane | Split;

const isValidRatio = (ratio: number) => ratio >= 0.05 && ratio <= 0.95;

/** Makes a saved tree consistent. Null when its panes can't be told apart. */
export function normalizePaneTree(
  node: PaneNode,
  seenIds: Set<string>,
  context: { isTab(tab: EntrypointLink): boolean },
): PaneNode | null {
  if (node.kind === 'pane') {
    if (!node.id || seenIds.has(node.id)) return null;
    seenIds.add(node.id);
    return filterPane(withActive(node, node.active), context.isTab);
  }
  const [one, other] = node.children.map((child) => normalizePaneTree(child, seenIds, context));
  if (!one || !other) return null;
  const isKept = node.ratio !== undefined && isValidRatio(node.ratio) && node.ratio !== 0.5;
  if (one === node.children[0] && other === node.children[1] && isKept === (node.ratio !== undefined))
    return node;
  const ratio = isKept ? { ratio: node.ratio } : {};
  return { kind: 'split', direction: node.direction, ...ratio, children: [one, other] };
}

export const panesOf = (node: PaneNode): readonly Pane[] =>
  node.kind === 'pane' ? [node] : node.children.flatMap(panesOf);

/** What stays of a tileset that outlives its tabs. */
export function emptyPaneOf(node: PaneNode): Pane {
  const [first] = panesOf(node);
  return createPane({ id: first?.id, ...(first && { window: first.window }) });
}

export const findPane = (node: PaneNode, id: string): Pane | null =>
  panesOf(node).find((pane) => pane.id === id) ?? null;

export const tabsOf = (node: PaneNode): readonly EntrypointLink[] =>
  panesOf(node).flatMap(({ tabs }) => tabs);

export const paneHolding = (node: PaneNode, tab: EntrypointLink): Pane | null =>
  panesOf(node).find((pane) => indexOfTab(pane, tab) >= 0) ?? null;

export function mapPanes(node: PaneNode, change: (pane: Pane) => Pane): PaneNode {
  if (node.kind === 'pane') return change(node);
  const [one, other] = node.children;
  const children = [mapPanes(one, change), mapPanes(other, change)] as const;
  return children[0] === one && children[1] === other ? node : { ...node, children };
}

export const updatePane = (node: PaneNode, id: string, change: (pane: Pane) => Pane): PaneNode =>
  mapPanes(node, (pane) => (pane.id === id ? change(pane) : pane));

export const openTabInTree = (
  node: PaneNode,
  { paneId, tab, ...options }: OpenTabOptions & { paneId: string; tab: EntrypointLink },
): PaneNode => updatePane(node, paneId, (pane) => openTabInPane(pane, tab, options));

/** The neighbour takes the pane's room. Null when there is none. */
export function removePane(node: PaneNode, id: string): PaneNode | null {
  if (node.kind === 'pane') return node.id === id ? null : node;
  const [one, other] = node.children;
  const left = [removePane(one, id), removePane(other, id)] as const;
  if (!left[0] || !left[1]) return left[0] ?? left[1];
  return left[0] === one && left[1] === other ? node : { ...node, children: [left[0], left[1]] };
}

/** A pane that loses its last tab goes with it. */
export const removeTabFromTree = (
  node: PaneNode,
  { paneId, index, next }: { paneId: string; index: number; next?: EntrypointLink | undefined },
): PaneNode | null =>
  findPane(node, paneId)?.tabs.length === 1 && index === 0
    ? removePane(node, paneId)
    : updatePane(node, paneId, (pane) => removeTab(pane, index, next));

export interface Sizing {
  /** The share of the room that the new pane gets. */
  readonly share: number;
}

export function splitBeside(
  node: PaneNode,
  { besideId, pane, side, sizing }: { besideId: string; pane: Pane; side: Side; sizing?: Sizing | undefined },
): PaneNode {
  if (node.kind === 'split') {
    const [one, other] = node.children;
    const options = { besideId, pane, side, sizing };
    const children = [splitBeside(one, options), splitBeside(other, options)] as const;
    return children[0] === one && children[1] === other ? node : { ...node, children };
  }
  if (node.id !== besideId) return node;
  const isFirst = side === 'left' || side === 'top';
  const share = sizing && isValidRatio(sizing.share) ? sizing.share : 0.5;
  return {
    kind: 'split',
    direction: side === 'left' || side === 'right' ? 'row' : 'column',
    ...(share !== 0.5 && { ratio: isFirst ? share : 1 - share }),
    children: isFirst ? [pane, node] : [node, pane],
  };
}

export function newPaneId(node: PaneNode, requested?: string): string {
  const taken = new Set(panesOf(node).map(({ id }) => id));
  if (requested && !taken.has(requested)) return requested;
  let number = taken.size + 1;
  while (taken.has(`p${number}`)) number++;
  return `p${number}`;
}

export const retargetTab = (node: PaneNode, from: EntrypointLink, to: EntrypointLink): PaneNode =>
  mapPanes(node, (pane) => {
    const mark = previewMarkOf(pane, from);
    const changed = replaceTab(pane, indexOfTab(pane, from), to);
    return changed === pane ? pane : marked(changed, to, mark);
  });

/** Empty panes go. Null when none is left. */
export function filterTabs(node: PaneNode, isKept: (tab: EntrypointLink) => boolean): PaneNode | null {
  const filtered = mapPanes(node, (pane) => filterPane(pane, isKept));
  return panesOf(filtered).reduce<PaneNode | null>(
    (tree, { id, tabs }) => (tree && tabs.length === 0 ? removePane(tree, id) : tree),
    filtered,
  );
}

/** Also drops copies, which only a damaged pane can hold. */
function filterPane(pane: Pane, isKept: (tab: EntrypointLink) => boolean): Pane {
  const unique = new Map(pane.tabs.filter(isKept).map((tab) => [linkKey(tab), tab]));
  if (unique.size === pane.tabs.length) return pane;
  const tabs = [...unique.values()];
  const current = activeTab(pane);
  const active = tabs.findIndex((tab) => current && linksEqual(tab, current));
  const previews = Object.entries(pane.previews).filter(([key]) => unique.has(key));
  return {
    ...pane,
    tabs,
    active: active < 0 ? clamp(pane.active, 0, tabs.length - 1) : active,
    previews: Object.fromEntries(previews),
  };
}

export interface TabMove {
  readonly from: { readonly paneId: string; readonly index: number };
  readonly to: string;
  readonly index?: number | undefined;
}

export function moveTab(tree: PaneNode, { from, to, index }: TabMove): PaneNode {
  const source = findPane(tree, from.paneId);
  const target = findPane(tree, to);
  const tab = source?.tabs[from.index];
  if (!source || !target || !tab) return tree;
  if (source === target)
    return index === undefined ? tree : updatePane(tree, to, (pane) => reorderTab(pane, from.index, index));
  const left = removeTabFromTree(tree, from);
  if (!left) return tree;
  const mark = indexOfTab(target, tab) < 0 ? previewMarkOf(source, tab) : undefined;
  return updatePane(left, to, (pane) => marked(openTabInPane(pane, tab, { index }), tab, mark));
}
