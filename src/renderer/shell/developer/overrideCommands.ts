import type { Texts } from '../../../foundation/messages/texts.ts';
import { outsideAddresses } from '../../../foundation/model/addresses/outsideAddresses.ts';
import type { PaletteCommand } from '../../client/paletteCommand.ts';
import { text } from './messages.ts';

// What the submenus of gates and of experiments have in common.

export interface PanelHandlers {
  clearAllOverrides(): void;
  refresh(): void;
  openExternal(url: string): void;
}

export const OVERRIDDEN_WORDS = ['overridden', 'override'];

export const submenu = (command: Omit<PaletteCommand, 'run'>): PaletteCommand => ({
  children: [],
  ...command,
  run() {},
});

/** A submenu among the developer's commands that has a tab of its own. */
export const panelCommand = (
  panel: Pick<PaletteCommand, 'id' | 'label' | 'icon' | 'keywords' | 'children'>,
  { say }: Texts,
): PaletteCommand =>
  submenu({ ...panel, detail: say(text.developer), group: 'developer', rootTab: panel.id });

/** What is overridden comes first. */
export const inPanelOrder = <Item extends { name: string }>(
  items: readonly Item[],
  isOverridden: (item: Item) => boolean,
): Item[] =>
  items.toSorted((a, b) => Number(isOverridden(b)) - Number(isOverridden(a)) || (a.name < b.name ? -1 : 1));

export const clearCommand = (ownerId: string, { say }: Texts, run: () => void): PaletteCommand => ({
  id: `${ownerId}:clear`,
  label: say(text.clearOverride),
  icon: 'history',
  keywords: ['clear', 'remove', 'reset', 'override'],
  run,
});

export const consoleCommand = (
  ownerId: string,
  path: string,
  { say }: Texts,
  handlers: PanelHandlers,
): PaletteCommand => ({
  id: `${ownerId}:statsig`,
  label: say(text.openInConsole),
  icon: 'link-external',
  keywords: ['open', 'statsig', 'console', 'web', 'external'],
  run: () => handlers.openExternal(`${outsideAddresses.experimentsConsole}/${path}`),
});

export const refreshCommand = (ownerId: string, label: string, handlers: PanelHandlers): PaletteCommand => ({
  id: `${ownerId}:refresh`,
  label,
  icon: 'refresh',
  keywords: ['refresh', 'reload', 'fetch', 'live', 'statsig', 'sync', 'update'],
  run: handlers.refresh,
});

export const clearAllCommand = (ownerId: string, label: string, handlers: PanelHandlers): PaletteCommand => ({
  id: `${ownerId}:clear-all`,
  label,
  icon: 'trash',
  keywords: ['clear', 'remove', 'all', 'overrides', 'reset'],
  run: handlers.clearAllOverrides,
});
