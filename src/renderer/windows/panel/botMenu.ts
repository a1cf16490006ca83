import type { PanelBot } from '../../../contracts/bridges/desktopPanel.ts';
import { invariant } from '../../../foundation/errors/invariant.ts';
import { drawIcons, type PanelParts } from './panelParts.ts';

export interface BotMenu {
  fill(bots: readonly PanelBot[], mountedId: string | null): void;
  focusFirst(): void;
}

/** The menu by which another Bot takes the mounted one's place. */
export function createBotMenu(
  { menu, bots: list, unmount, 'menu-item': template }: PanelParts,
  acts: { select(agentId: string): void; unmount(): void; close(): void },
): BotMenu {
  const items = () => [...menu.querySelectorAll<HTMLElement>('[role^="menuitem"]')];
  const checked = () => menu.querySelector<HTMLElement>('[aria-checked="true"]');

  menu.addEventListener('keydown', (event) => {
    const all = items();
    const at = all.indexOf(document.activeElement as HTMLElement);
    const next = { ArrowDown: at + 1, ArrowUp: at - 1, Home: 0, End: -1, Tab: at }[event.key];
    if (next === undefined) return;
    event.preventDefault();
    all.at(next % all.length)?.focus();
  });
  menu.addEventListener('pointermove', ({ target }) => {
    const item = (target as Element).closest<HTMLElement>('[role^="menuitem"]');
    if (item && item !== document.activeElement) item.focus({ preventScroll: true });
  });
  unmount.addEventListener('click', () => {
    acts.close();
    acts.unmount();
  });

  return {
    fill(bots, mountedId) {
      const entries = bots.map(({ agentId, name, markSvgDataUrl }) => {
        const copy = template.content.cloneNode(true) as DocumentFragment;
        const item = copy.querySelector('button');
        invariant(item, 'desktop mount panel: menu item template missing');
        item.dataset.agentId = agentId;
        item.ariaChecked = String(agentId === mountedId);
        item.querySelector('img')!.src = markSvgDataUrl;
        item.querySelector('span')!.textContent = name;
        drawIcons(item);
        item.addEventListener('click', () => {
          acts.close();
          acts.select(agentId);
        });
        return item;
      });
      list.replaceChildren(...entries);
    },
    focusFirst: () => (checked() ?? items()[0])?.focus(),
  };
}
