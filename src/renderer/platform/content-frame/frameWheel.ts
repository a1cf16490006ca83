export type FrameWheel = Pick<WheelEvent, 'deltaMode' | 'deltaX' | 'deltaY'>;

const numberOf = (value: unknown) => (typeof value === 'number' && Number.isFinite(value) ? value : 0);

/** A turn of the wheel, as a frame's message tells it. */
export const readFrameWheel = ({
  deltaMode,
  deltaX,
  deltaY,
}: Readonly<Record<string, unknown>>): FrameWheel => ({
  deltaMode: numberOf(deltaMode),
  deltaX: numberOf(deltaX),
  deltaY: numberOf(deltaY),
});

/**
 * For a wheel that turns over the frame in a card. The browser scrolls what lies around the frame by itself, but wheel
 * listeners there hear nothing.
 */
export const forwardWheelToCard = (card: Element, { deltaMode, deltaX, deltaY }: FrameWheel): void =>
  void card.dispatchEvent(new WheelEvent('wheel', { bubbles: true, deltaMode, deltaX, deltaY }));
