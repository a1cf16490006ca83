import type { Frame, Point } from '../geometry.ts';
import { coordinates } from '../svgWriter.ts';
import type { Course } from './connector.ts';

export interface SelfLoopOptions {
  /** Among the loops of its node. */
  index: number;
  /** Whether the loop hangs below the node. Otherwise it stands to the right. */
  hangsBelow: boolean;
  baseReach: number;
  /** Room for the marker. */
  pullBack: number;
  labelW: number;
  labelH: number;
}

export const loopReach = (baseReach: number, index: number) => baseReach + 8 * index;

export function drawSelfLoop(
  node: Frame,
  { index, hangsBelow, baseReach, pullBack, labelW, labelH }: SelfLoopOptions,
): Course & { labelCentre: Point } {
  const spread = Math.min((hangsBelow ? node.w : node.h) / 2 - 4, 8 + 6 * index);
  const reach = loopReach(baseReach, index);
  const length = Math.hypot(reach, spread) || 1;
  const turned = (out: number, side: number): Point =>
    hangsBelow ? { x: side, y: out } : { x: out, y: side };
  const at = (out: number, side: number): Point => {
    const offset = turned((hangsBelow ? node.h : node.w) / 2 + out, side);
    return { x: node.x + offset.x, y: node.y + offset.y };
  };
  const end = at((reach / length) * pullBack, spread + (spread / length) * pullBack);
  return {
    d: coordinates`M${at(0, -spread)}C${at(reach, -2 * spread)} ${at(reach, 2 * spread)} ${end}`,
    start: { point: at(0, -spread), direction: turned(-1, 0) },
    end: { point: at(0, spread), direction: turned(-reach / length, -spread / length) },
    labelCentre: at(reach + 4 + (hangsBelow ? labelH : labelW) / 2, 0),
  };
}
