import { clamp } from '../../../../foundation/clamp.ts';
import { type EntrypointLink, linkKey, linksEqual } from '../entrypointLink.ts';

export interface Pane {
  readonly kind: 'pane';
  readonly id: string;
  /** The window that the pane stands in. */
  readonly window: string;
  /** No two tabs are equal. */
  readonly tabs: readonly EntrypointLink[];
  readonly active: number;
  /** Tabs that the next preview of the same name replaces: the name by the tab's key. */
  readonly previews: Readonly<Record<string, string>>;
}

export const DEFAULT_WINDOW = 'main';
const FIRST_PANE_ID = 'p1';

export const createPane = ({
  id = FIRST_PANE_ID,
  window = DEFAULT_WINDOW,
  tabs = [],
  preview,
}: {
  id?: string | undefined;
  window?: string;
  tabs?: readonly EntrypointLink[];
  preview?: string | undefined;
}): Pane => ({
  kind: 'pane',
  id,
  window,
  tabs,
  active: 0,
  previews: preview !== undefined && tabs[0] ? { [linkKey(tabs[0])]: preview } : {},
});

export const activeTab = ({ tabs, active }: Pane): EntrypointLink | undefined => tabs[active];

export const indexOfTab = ({ tabs }: Pane, tab: EntrypointLink): number =>
  tabs.findIndex((other) => linksEqual(other, tab));

export const withActive = (pane: Pane, index: number): Pane => {
  const active = Number.isInteger(index) ? clamp(index, 0, pane.tabs.length - 1) : 0;
  return active === pane.active ? pane : { ...pane, active };
};

/** The same tab stays active. */
export function reorderTab(pane: Pane, from: number, to: number): Pane {
  const tab = pane.tabs[from];
  const target = clamp(to, 0, pane.tabs.length - 1);
  if (!tab || target === from) return pane;
  const current = activeTab(pane);
  const tabs = pane.tabs.toSpliced(from, 1).toSpliced(target, 0, tab);
  return { ...pane, tabs, active: Math.max(0, current ? tabs.indexOf(current) : 0) };
}

export interface OpenTabOptions {
  readonly activate?: boolean | undefined;
  /** Place of the new tab. Without it, the tab opens beside the active one. */
  readonly index?: number | undefined;
}

export function openTabInPane(
  pane: Pane,
  tab: EntrypointLink,
  { activate = true, index }: OpenTabOptions = {},
): Pane {
  const known = indexOfTab(pane, tab);
  if (known >= 0) {
    const placed = index === undefined ? pane : reorderTab(pane, known, index);
    return activate ? withActive(placed, indexOfTab(placed, tab)) : placed;
  }
  const { tabs, active } = pane;
  const at = clamp(index ?? active + 1, 0, tabs.length);
  const isActive = activate || tabs.length === 0;
  return { ...pane, tabs: tabs.toSpliced(at, 0, tab), active: isActive ? at : active + Number(at <= active) };
}

/** Without `next`, the tab that takes the place of an active one comes forward. */
export function removeTab(pane: Pane, index: number, next?: EntrypointLink): Pane {
  const { tabs, active } = pane;
  const removed = tabs[index];
  if (!removed) return pane;
  const left = unmarked({ ...pane, tabs: tabs.toSpliced(index, 1) }, removed);
  if (index !== active) return { ...left, active: active - Number(index < active) };
  const chosen = next ? indexOfTab(left, next) : -1;
  return { ...left, active: clamp(chosen < 0 ? index : chosen, 0, left.tabs.length - 1) };
}

/** If the pane already has the new tab, that copy is removed. */
export function replaceTab(pane: Pane, index: number, tab: EntrypointLink): Pane {
  const replaced = pane.tabs[index];
  if (!replaced || linksEqual(replaced, tab)) return pane;
  const current = activeTab(pane)!;
  const kept = { ...pane, tabs: pane.tabs.with(index, tab) };
  const copy = indexOfTab(pane, tab);
  const tabs = copy < 0 ? kept.tabs : kept.tabs.toSpliced(copy, 1);
  const target = linksEqual(current, replaced) ? tab : current;
  return unmarked({ ...kept, tabs, active: tabs.findIndex((one) => linksEqual(one, target)) }, replaced);
}

export const previewMarkOf = (pane: Pane, tab: EntrypointLink): string | undefined =>
  pane.previews[linkKey(tab)];

export const tabMarked = (pane: Pane, mark: string): EntrypointLink | undefined =>
  pane.tabs.find((tab) => previewMarkOf(pane, tab) === mark);

/** A mark belongs to one tab of a pane at a time. */
export function marked(pane: Pane, tab: EntrypointLink, mark: string | undefined): Pane {
  if (mark === undefined || previewMarkOf(pane, tab) === mark) return pane;
  const others = Object.entries(pane.previews).filter(([, other]) => other !== mark);
  return { ...pane, previews: { ...Object.fromEntries(others), [linkKey(tab)]: mark } };
}

/** Pins the tab: no other preview will replace it. */
export function unmarked(pane: Pane, tab: EntrypointLink): Pane {
  if (previewMarkOf(pane, tab) === undefined) return pane;
  const { [linkKey(tab)]: _, ...previews } = pane.previews;
  return { ...pane, previews };
}
