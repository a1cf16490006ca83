import type { Popover } from '@base-ui/react/popover';

type Side = NonNullable<Popover.Positioner.Props['side']>;
type Align = NonNullable<Popover.Positioner.Props['align']>;

/** A side of the anchor, and the end of that side with which the popup lies flush. */
export type Placement = Side | `${Side}-${'start' | 'end'}`;

export interface PlacementOptions {
  placement: Placement;
  /** Distance between anchor and popup. */
  offset: number;
  /** Where there is no room, only the opposite side will do. */
  sameAxisOnly?: boolean | undefined;
}

/** The least distance between a popup and the edges of the window. */
const collisionMarginPx = 8;

/** The props of a positioner. */
export function placePopup({ placement, offset, sameAxisOnly = false }: PlacementOptions) {
  const [, side, align = 'center'] = /^(inline-start|inline-end|\w+)(?:-(start|end))?$/.exec(placement)!;
  return {
    side: side as Side,
    align: align as Align,
    sideOffset: offset,
    alignOffset: 0,
    collisionPadding: collisionMarginPx,
    collisionAvoidance: {
      side: 'flip',
      align: 'shift',
      fallbackAxisSide: sameAxisOnly ? 'none' : 'end',
    },
    // The overlay layer covers the window and never scrolls.
    positionMethod: 'fixed',
  } as const;
}
