import { boxOf, type Direction, type Frame, frameOf, isHorizontal } from '../geometry.ts';
import { ink } from '../palette.ts';
import { type Attributes, coordinates, element, type Markup, rect } from '../svgWriter.ts';
import type { TextBlock } from '../text/runs.ts';
import { writeLabel } from '../text/svgText.ts';

export const CLUSTER_RADIUS = 8;

export interface ClusterFrame extends Frame {
  /** The depth of the header band. */
  padTop: number;
}

export interface ClusterLook {
  colour?: string | undefined;
  text?: Attributes;
  shape?: Attributes;
}

export function drawClusterGroup(
  frame: ClusterFrame,
  label: TextBlock,
  look: ClusterLook,
  lane: string,
  id: string,
  direction: Direction,
): Markup {
  const box = boxOf(frame);
  const band = isHorizontal(direction)
    ? { ...box, right: box.left + frame.padTop }
    : { ...box, bottom: box.top + frame.padTop };
  const anchor = frameOf(band);
  const text = writeLabel(label, anchor, {
    class: 'trelk-cluster-label',
    fill: look.colour ?? ink.muted,
    ...look.text,
  });
  return element(
    'g',
    { class: `trelk-cluster trelk-lane${lane}`, 'data-id': id },
    rect(box, { rx: CLUSTER_RADIUS, fill: 'none', stroke: ink.border }),
    rect(band, { rx: CLUSTER_RADIUS, fill: ink.band, stroke: ink.border, ...look.shape }),
    isHorizontal(direction) ? element('g', { transform: coordinates`rotate(-90 ${anchor})` }, text) : text,
  );
}
