import type { PanelPiece } from '../../../contracts/bridges/desktopPanel.ts';
import { PANEL_GAP } from '../../../contracts/bridges/panelMeasures.ts';
import { structuralEquals } from '../../../foundation/resources/structuralEquals.ts';
import { createDelayPolicy } from '../../../foundation/timing/delay.ts';
import type { PanelHost } from './openPanel.ts';
import type { PanelParts } from './panelParts.ts';

/** What is to be seen beside the mark. */
export interface Shown {
  composer: boolean;
  menu: boolean;
  talk: boolean;
}

export interface Arrangement {
  /** Resolves when it is on the screen. */
  show(shown: Shown, options?: { takesFocus?: boolean }): Promise<void>;
  /** Something has another size. */
  refresh(): void;
}

/** As long as the transitions of `panel.css`. */
const leavingTime = createDelayPolicy({ name: 'desktop-panel-piece-leaving', delayMs: 100 });

/**
 * The window is as large as what it shows, so the panel is laid out from the mark's corner, partly out of sight, and
 * the window then grows over it. A piece that goes stays until the window no longer shows it. So nothing is seen to
 * jump.
 */
export function createArrangement(
  { panel, mark, composer, menu, talk }: PanelParts,
  host: Pick<PanelHost, 'planMenu' | 'showPieces'>,
): Arrangement {
  let wanted: Shown = { composer: false, menu: false, talk: false };
  let takesFocus = false;
  let told: readonly PanelPiece[] = [];
  let running: Promise<void> | null = null;
  let isStale = false;

  const heightOf = (element: Element) => element.getBoundingClientRect().height;
  const bubbles = () => [...talk.children] as HTMLElement[];
  const showLatest = (roomPx: number) => {
    let taken = 0;
    for (const bubble of bubbles().toReversed()) {
      taken += heightOf(bubble) + PANEL_GAP;
      bubble.classList.toggle('is-past', taken > roomPx);
    }
  };
  const piecesOf = ({ composer: hasComposer, menu: hasMenu, talk: hasTalk }: Shown): PanelPiece[] => {
    const from = mark.getBoundingClientRect();
    const piece = (element: Element, corners: PanelPiece['corners']): PanelPiece => {
      const { left, top, right, bottom } = element.getBoundingClientRect();
      const [x, y] = [Math.round(left - from.left), Math.round(top - from.top)];
      return {
        x,
        y,
        width: Math.round(right - from.left) - x,
        height: Math.round(bottom - from.top) - y,
        corners,
      };
    };
    return [
      piece(mark, 'large'),
      ...(hasComposer ? [piece(composer, 'large')] : []),
      ...(hasMenu ? [piece(menu, 'small')] : []),
      ...(hasTalk
        ? bubbles()
            .filter((bubble) => !bubble.classList.contains('is-past'))
            .map((bubble) => piece(bubble, 'small'))
        : []),
    ];
  };

  /** What a piece holds moves in once the window shows it, and out while it still does. */
  const setAway = (element: HTMLElement, isAway: boolean) => element.toggleAttribute('data-away', isAway);
  const moveOut = async (leaving: readonly HTMLElement[]) => {
    if (leaving.length === 0 || matchMedia('(prefers-reduced-motion: reduce)').matches) return;
    for (const element of leaving) setAway(element, true);
    await new Promise<void>((end) => void leavingTime.arm(end));
  };

  const arrange = async () => {
    // Its window comes into sight with the first pieces, and would be a dot before there is a Bot to show.
    if (panel.hidden) return;
    const now = wanted;
    const isResting = told.length <= 1;
    const pieceElements = [
      [composer, now.composer],
      [menu, now.menu],
      [talk, now.talk],
    ] as const;
    await moveOut(
      pieceElements.flatMap(([element, isShown]) => (isShown || element.hidden ? [] : [element])),
    );
    // `show` has been called again by now, perhaps for the same pieces.
    if (now !== wanted) return;
    for (const [element, isShown] of pieceElements)
      if (isShown && element.hidden) {
        setAway(element, true);
        element.hidden = false;
      }
    for (const bubble of bubbles()) bubble.classList.remove('is-past');
    menu.style.maxHeight = '';

    const overMark = now.composer ? Math.max(0, heightOf(composer) + PANEL_GAP - heightOf(mark)) : 0;
    const beyond = now.menu ? heightOf(menu) : now.talk ? heightOf(talk) : 0;
    const heightPx = Math.ceil(overMark + beyond);
    if (heightPx > 0) {
      // What is open stays on its side of the mark.
      const side = isResting ? undefined : (panel.dataset.reach as 'above' | 'below');
      const plan = await host.planMenu({ heightPx, ...(side && { side }) });
      panel.dataset.reach = plan.side;
      const roomPx = Math.max(0, plan.maxHeightPx - overMark);
      if (now.menu) menu.style.maxHeight = `${roomPx}px`;
      showLatest(roomPx + PANEL_GAP);
    }
    const pieces = piecesOf(now);
    if (takesFocus || !structuralEquals(pieces, told)) {
      const isFocusWanted = takesFocus;
      takesFocus = false;
      told = pieces;
      await host.showPieces({ pieces, takesFocus: isFocusWanted });
    }
    for (const [element, isShown] of pieceElements) {
      element.hidden = !isShown;
      if (isShown) setAway(element, false);
    }
    for (const bubble of bubbles()) setAway(bubble, false);
    // Without what has gone, the rest may stand elsewhere.
    isStale ||= !structuralEquals(piecesOf(now), told);
  };
  const run = async () => {
    do {
      isStale = false;
      await arrange();
    } while (isStale);
  };
  const refresh = () => {
    isStale = true;
    return (running ??= run().finally(() => (running = null)));
  };

  const sizes = new ResizeObserver(() => {
    if (!running) void refresh();
  });
  for (const part of [composer, talk, menu]) sizes.observe(part);

  return {
    async show(shown, options = {}) {
      wanted = shown;
      takesFocus ||= options.takesFocus === true;
      await refresh();
    },
    refresh: () => void refresh(),
  };
}
