import type {
  MenuPlan,
  PanelLayout,
  PanelPiece,
  ReachSide,
} from '../../../contracts/bridges/desktopPanel.ts';
import { PANEL_MARK_SIZE } from '../../../contracts/bridges/panelMeasures.ts';
import type { Point, Rect } from '../../../desktop-runtime/contract/values.ts';
import type { AppWindow } from '../../../desktop-runtime/contract/windows.ts';
import { structuralEquals } from '../../../foundation/resources/structuralEquals.ts';
import { type CornerRadius, roundedShapeOf } from '../windows/roundedShape.ts';
import { firstPlace, type PanelPlacement, placeMark, planMenu } from './panelPlace.ts';
import type { PanelPositionStore } from './savedPanelPlace.ts';
import type { PanelPointerResend } from './pointerResend.ts';

export interface PanelGeometry {
  /** Where the panel begins: where the user left it, or in the corner of the first screen. */
  load(): Promise<Rect>;
  layout(): PanelLayout;
  planMenu(wanted: { heightPx: number; side?: ReachSide | undefined }): MenuPlan;
  /** Makes the window as large as these pieces. Without any, only the mark is left. */
  show(window: AppWindow, pieces: readonly PanelPiece[]): void;
  /** The offset counts from where the drag began. */
  move(window: AppWindow, offset: Point): void;
  endMove(): Promise<void>;
  /** Called when the screens have changed. */
  reclamp(window: AppWindow): void;
}

export interface PanelGeometryDeps {
  screen: { workAreas(): Rect[]; primaryWorkArea(): Rect };
  positions: PanelPositionStore;
  pointer: Pick<PanelPointerResend, 'resendAfterMove'>;
  onLayoutChanged(): void;
}

const RADII: Readonly<Record<PanelPiece['corners'], CornerRadius>> = { small: 12, large: 16 };
const MARK: PanelPiece = { x: 0, y: 0, width: PANEL_MARK_SIZE, height: PANEL_MARK_SIZE, corners: 'large' };

/**
 * The window is never larger than what it shows, so nobody's clicks are lost on it. Each time that it moves, the
 * browser forgets its shape for a few milliseconds, which hardly shows on so small a window.
 */
export function createPanelGeometry(deps: PanelGeometryDeps): PanelGeometry {
  const { screen, positions, pointer, onLayoutChanged } = deps;
  /** Where the user has put the panel, also while that screen is away. */
  let home: Point = { x: 0, y: 0 };
  let placement: PanelPlacement = placeMark(home, []);
  let pieces: readonly PanelPiece[] = [MARK];
  let dragOrigin: Point | null = null;
  /** What the window was last told to be. Its state says so only later, or never while nobody is at it. */
  let asked: Rect | null = null;
  /** The positions that the last drag gave the window. Its state may still name one of them. */
  const passed = new Set<string>();

  const extent = (): Rect => {
    const left = Math.min(...pieces.map(({ x }) => x));
    const top = Math.min(...pieces.map(({ y }) => y));
    const width = Math.max(...pieces.map((piece) => piece.x + piece.width)) - left;
    const height = Math.max(...pieces.map((piece) => piece.y + piece.height)) - top;
    return { x: left, y: top, width, height };
  };
  const boundsOf = ({ x, y, width, height }: Rect): Rect => ({
    x: placement.x + x,
    y: placement.y + y,
    width,
    height,
  });
  const put = (window: AppWindow) => {
    const reach = extent();
    const before = window.state.content;
    const bounds = boundsOf(reach);
    if (!structuralEquals(before, bounds) || !structuralEquals(asked, bounds)) window.setContent(bounds);
    asked = bounds;
    // A pointer that drags the window tells by itself where it is.
    if (!dragOrigin) pointer.resendAfterMove(window, { before, bounds });
  };
  /** The window manager may have put the window elsewhere, such as off a strip of its own. */
  const originOf = ({ state: { content } }: AppWindow): Point => {
    if (passed.has(`${content.x} ${content.y}`)) return { x: placement.x, y: placement.y };
    const reach = extent();
    return { x: content.x - reach.x, y: content.y - reach.y };
  };
  const place = (wanted: Point) => {
    const before = placement.layout;
    placement = placeMark(wanted, screen.workAreas());
    if (!structuralEquals(placement.layout, before)) onLayoutChanged();
  };

  return {
    async load() {
      home = (await positions.load()) ?? firstPlace(screen.primaryWorkArea());
      placement = placeMark(home, screen.workAreas());
      pieces = [MARK];
      dragOrigin = null;
      asked = boundsOf(MARK);
      return asked;
    },
    layout: () => placement.layout,
    planMenu: (wanted) => planMenu(placement, screen.workAreas(), wanted),
    show(window, shown) {
      pieces = shown.length > 0 ? shown : [MARK];
      const { x, y } = extent();
      window.floating?.setInputShape(
        pieces.flatMap((piece) =>
          roundedShapeOf({ ...piece, x: piece.x - x, y: piece.y - y }, RADII[piece.corners]),
        ),
      );
      put(window);
    },
    move(window, { x, y }) {
      if (!dragOrigin) {
        dragOrigin = originOf(window);
        passed.clear();
      }
      place({ x: dragOrigin.x + x, y: dragOrigin.y + y });
      put(window);
      passed.add(`${asked?.x} ${asked?.y}`);
    },
    async endMove() {
      if (!dragOrigin) return;
      dragOrigin = null;
      home = { x: placement.x, y: placement.y };
      await positions.save(home);
    },
    reclamp(window) {
      place(home);
      put(window);
    },
  };
}
