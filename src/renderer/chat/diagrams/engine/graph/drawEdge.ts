import type { Drawing } from '../drawing.ts';
import { type Course, drawConnector, type Tip } from '../drawing/connector.ts';
import { findEdgeCluster } from '../drawing/edgeCluster.ts';
import { drawEdgeLabel, measureEdgeLabel, plateOf } from '../drawing/edgeLabel.ts';
import { flattenPath, parsePathData } from '../drawing/pathData.ts';
import { type Box, boxAround, cornersOf, type Point, step } from '../geometry.ts';
import { ink } from '../palette.ts';
import type { Content } from '../svgWriter.ts';
import type { Labeller } from '../text/labels.ts';
import { writeLabel } from '../text/svgText.ts';
import type { GraphEdge } from './graph.ts';

/** The labels come apart from the line, since they lie above every node and line. */
export function drawEdge(
  edge: GraphEdge,
  course: Course,
  labelCentre: Point,
  clusters: readonly Box[],
  label: Labeller,
): Drawing & { labels: Content } {
  const commands = parsePathData(course.d);
  const extents: (Box | Point)[] = flattenPath(commands).flat();
  const labels: Content[] = [];

  const text = measureEdgeLabel(label, edge.text);
  if (text) {
    const plate = plateOf(text, labelCentre);
    const isInCluster = findEdgeCluster([], cornersOf(plate), clusters, commands);
    labels.push(drawEdgeLabel(text, labelCentre, isInCluster ? ink.cluster : ink.ground));
    extents.push(plate);
  }

  function addBeside({ point, direction }: Tip, written: string | undefined): void {
    const block = measureEdgeLabel(label, written);
    if (!block) return;
    const reach = (x: number, y: number) => (Math.abs(x) * block.width + Math.abs(y) * block.height) / 2;
    const centre = step(
      point,
      direction,
      -4 - reach(direction.x, direction.y),
      8 + reach(direction.y, direction.x),
    );
    labels.push(writeLabel(block, centre, { fill: ink.muted }));
    extents.push(plateOf(block, centre));
  }
  addBeside(course.start, edge.startText);
  addBeside(course.end, edge.endText);

  return { content: drawConnector(course, edge), labels, bounds: boxAround(extents) };
}
