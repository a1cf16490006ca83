import { useEffect, useLayoutEffect, useState } from 'react';
import type { Handle } from '../../../../foundation/clock.ts';
import { createDelayPolicy } from '../../../../foundation/timing/delay.ts';
import { prefersReducedMotion } from '../../../platform/motion/reducedMotion.ts';
import { interpolateMapView, type MapView } from './mapView.ts';
import type { MapGlide } from './tiles.ts';

const GLIDE_MS = 320;
const settling = createDelayPolicy({ name: 'map-camera-settle', delayMs: 200 });
/** Over more levels than this, a glide would show only a blur, so the map jumps. */
const LONGEST_GLIDE_LEVELS = 6;

/** `fitted` follows the places and the map's size. The user's first move leaves it. */
type Position =
  | { kind: 'fitted' }
  | { kind: 'moving' | 'resting'; view: MapView }
  | { kind: 'gliding'; view: MapView; glide: MapGlide };

export interface CameraMoves {
  /** Changes the view at once, as a drag of the pointer needs it. */
  move(change: (view: MapView) => MapView): void;
  /** The change starts from where a running glide will end, so that quick presses add up. */
  glide(change: (view: MapView) => MapView): void;
}

function createMoves(firstFit: MapView, show: (position: Position) => void) {
  let fitted = firstFit;
  let shown: MapView | undefined;
  let goal: MapView | undefined;
  let frame = 0;
  let timer: Handle | undefined;

  const stop = () => {
    cancelAnimationFrame(frame);
    timer?.dispose();
    goal = undefined;
  };
  const put = (position: Extract<Position, { view: MapView }>) => {
    shown = position.view;
    show(position);
  };
  const move: CameraMoves['move'] = (change) => {
    stop();
    const view = change(shown ?? fitted);
    put({ kind: 'moving', view });
    timer = settling.arm(() => put({ kind: 'resting', view }));
  };
  const glide: CameraMoves['glide'] = (change) => {
    const from = shown ?? fitted;
    const to = change(goal ?? from);
    if (prefersReducedMotion() || Math.abs(to.zoom - from.zoom) > LONGEST_GLIDE_LEVELS) return move(() => to);
    stop();
    goal = to;
    const startMs = performance.now();
    const path = { from, floorZoom: Math.min(from.zoom, to.zoom) };
    const step = () => {
      const fraction = (performance.now() - startMs) / GLIDE_MS;
      if (fraction >= 1) return move(() => to);
      put({ kind: 'gliding', view: interpolateMapView(from, to, 1 - (1 - fraction) ** 3), glide: path });
      frame = requestAnimationFrame(step);
    };
    frame = requestAnimationFrame(step);
  };
  const noteFit = (view: MapView) => {
    fitted = view;
  };
  return { move, glide, stop, noteFit };
}

export function useMapCamera(fitted: MapView) {
  const [position, show] = useState<Position>({ kind: 'fitted' });
  const [moves] = useState(() => createMoves(fitted, show));
  useLayoutEffect(() => moves.noteFit(fitted));
  useEffect(() => moves.stop, [moves]);

  return {
    moves,
    view: position.kind === 'fitted' ? fitted : position.view,
    glide: position.kind === 'gliding' ? position.glide : null,
    isSettled: position.kind === 'fitted' || position.kind === 'resting',
  };
}
