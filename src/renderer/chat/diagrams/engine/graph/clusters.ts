import type { Drawing } from '../drawing.ts';
import { CLUSTER_RADIUS, drawClusterGroup } from '../drawing/clusterGroup.ts';
import type { Figure } from '../drawing/figure.ts';
import { boxOf, type Direction, type Frame, frameOf, isHorizontal, ORIGIN } from '../geometry.ts';
import { ink, tint } from '../palette.ts';
import { shapeAttributes, textColourOf } from '../styles/authorStyles.ts';
import { type Markup, movedTo, rect } from '../svgWriter.ts';
import { type Labeller, MINOR_SIZE } from '../text/labels.ts';
import { STRONG } from '../text/runs.ts';
import { haloOf } from '../text/svgText.ts';
import type { GraphCluster } from './graph.ts';
import { CLUSTER_PADDING } from './layoutGraph.ts';

export const drawClusterGround = (frame: Frame): Markup =>
  rect(boxOf(frame), { rx: CLUSTER_RADIUS, fill: ink.cluster });

/** The room that a cluster's title needs, and the way to draw title and frame. */
export function clusterHeader(
  { id, title, style = {} }: GraphCluster,
  direction: Direction,
  label: Labeller,
) {
  const text = label(title, {
    size: MINOR_SIZE,
    style: STRONG,
    maxWidth: isHorizontal(direction) ? 120 : 240,
  });
  const depth = title ? text.height + 10 : 0;
  const look = {
    colour: textColourOf(style),
    text: style.fill ? {} : haloOf(tint(ink.text, 6)),
    shape: shapeAttributes(style),
  };
  return {
    depth,
    length: text.width + 24,
    draw: (frame: Frame) => drawClusterGroup({ ...frame, padTop: depth }, text, look, '', id, direction),
  };
}

/** A cluster around contents that were laid out by themselves. To the graph around it, it is a node. */
export function closedClusterFigure(
  cluster: GraphCluster,
  inner: Drawing,
  direction: Direction,
  label: Labeller,
): Figure {
  const header = clusterHeader(cluster, direction, label);
  const contents = frameOf(inner.bounds);
  const [w, h] = [contents.w + 2 * CLUSTER_PADDING, contents.h + 2 * CLUSTER_PADDING];
  const band = isHorizontal(direction) ? { x: header.depth, y: 0 } : { x: 0, y: header.depth };
  const size = isHorizontal(direction)
    ? { w: w + band.x, h: Math.max(h, header.length) }
    : { w: Math.max(w, header.length), h: h + band.y };
  const frame = { ...ORIGIN, ...size };
  return {
    ...size,
    content: [
      drawClusterGround(frame),
      header.draw(frame),
      movedTo({ x: band.x / 2 - contents.x, y: band.y / 2 - contents.y }, inner.content),
    ],
  };
}
