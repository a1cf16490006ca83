export interface IndicatorBox {
  left: number;
  top: number;
  width: number;
  height: number;
}

/** Where the chosen item lies in its track, as if nothing around them were scaled; null without one. */
export function measureIndicator(track: HTMLElement): IndicatorBox | null {
  const item = track.querySelector<HTMLElement>('[role="radio"][aria-checked="true"]');
  if (!item) return null;
  const trackBox = track.getBoundingClientRect();
  const itemBox = item.getBoundingClientRect();
  return {
    left: (itemBox.left - trackBox.left) / scaleOf(trackBox.width, track.offsetWidth) - track.clientLeft,
    top: (itemBox.top - trackBox.top) / scaleOf(trackBox.height, track.offsetHeight) - track.clientTop,
    width: item.offsetWidth,
    height: item.offsetHeight,
  };
}

const scaleOf = (onScreen: number, laidOut: number) => (onScreen > 0 && laidOut > 0 ? onScreen / laidOut : 1);
