import type { Point } from '../../../../foundation/mapProjection.ts';
import { distance, grown, meet, type Rect, rectAround } from './rects.ts';

/** `map.css` repeats these sizes. */
const PIN_PX = { compact: 26, expanded: 38 };
const PIN_LABEL_PX = 18;
const PIN_GAP_PX = 4;
const PRICE_LABEL_PX = 26;
const BADGE_PX = 28;

interface Labelled extends Point {
  /** Absent without a text. */
  widthPx?: number | undefined;
}

export interface LabelCluster<Item> extends Labelled {
  members: Item[];
  heightPx: number;
}

const boxOf = (cluster: LabelCluster<unknown>) =>
  rectAround(cluster, cluster.widthPx ?? cluster.heightPx, cluster.heightPx);

/** Merges labels that overlap into badges, the closest first, until none do. */
export function clusterMapLabels<Item extends Labelled>(items: readonly Item[]): LabelCluster<Item>[] {
  const clusters = items.map(
    (item): LabelCluster<Item> => ({
      members: [item],
      x: item.x,
      y: item.y,
      widthPx: item.widthPx,
      heightPx: PRICE_LABEL_PX,
    }),
  );
  for (let pair = closestOverlap(clusters); pair; pair = closestOverlap(clusters)) {
    const [a, b] = pair;
    const members = [...a.members, ...b.members];
    const share = b.members.length / members.length;
    clusters[clusters.indexOf(a)] = {
      members,
      x: a.x + (b.x - a.x) * share,
      y: a.y + (b.y - a.y) * share,
      widthPx: a.widthPx === undefined && b.widthPx === undefined ? undefined : BADGE_PX,
      heightPx: BADGE_PX,
    };
    clusters.splice(clusters.indexOf(b), 1);
  }
  return clusters;
}

function closestOverlap<Cluster extends LabelCluster<unknown>>(clusters: readonly Cluster[]) {
  let closest: [Cluster, Cluster] | undefined;
  for (const [index, a] of clusters.entries())
    for (const b of clusters.slice(index + 1))
      if (meet(boxOf(a), boxOf(b)) && (!closest || distance(a, b) < distance(...closest))) closest = [a, b];
  return closest;
}

export interface PlacedPin extends Labelled {
  id: string;
}

export interface PinLayout {
  /** Whether the selected pin covers it. */
  isCovered: boolean;
  isExpanded: boolean;
  label: { top: number; isCrowded: boolean } | null;
}

function rectsOf(pin: PlacedPin, isExpanded: boolean): { body: Rect; label: Rect | null } {
  const size = isExpanded ? PIN_PX.expanded : PIN_PX.compact;
  const below = { x: pin.x, y: pin.y + size / 2 + PIN_LABEL_PX / 2 + 1 };
  return {
    body: rectAround(pin, size, size),
    label: pin.widthPx === undefined ? null : rectAround(below, pin.widthPx, PIN_LABEL_PX),
  };
}

const meetsAny = (rect: Rect, others: readonly Rect[]) => others.some((other) => meet(rect, other));

/** The selected pin's label yields only to controls. The others get theirs in turn, while there is room. */
export function layoutPinLabels({
  pins,
  selectedId,
  controls,
}: {
  pins: readonly PlacedPin[];
  selectedId: string | undefined;
  controls: readonly Rect[];
}): Map<string, PinLayout> {
  const shapes = pins.map((pin) => {
    const isSelected = pin.id === selectedId;
    const isExpanded = isSelected && !meetsAny(rectsOf(pin, true).body, controls);
    return { id: pin.id, isSelected, isExpanded, ...rectsOf(pin, isExpanded) };
  });
  const selected = shapes.filter(({ isSelected }) => isSelected);
  const claimed = selected
    .flatMap(({ body, label }) => (label ? [body, label] : [body]))
    .filter((rect) => !meetsAny(rect, controls));
  const visible = shapes.filter(
    ({ isSelected, body }) => isSelected || !meetsAny(grown(body, PIN_GAP_PX), claimed),
  );

  const placed: Rect[] = [];
  const layouts = new Map<string, PinLayout>();
  for (const shape of new Set([...selected, ...shapes])) {
    const { id, isSelected, isExpanded, label } = shape;
    const isCovered = !visible.includes(shape);
    const lacksRoom = (rect: Rect) =>
      isCovered ||
      meetsAny(rect, placed) ||
      visible.some((other) => other !== shape && meet(rect, other.body));
    const isCrowded = label !== null && (meetsAny(label, controls) || (!isSelected && lacksRoom(label)));
    if (label && !isCrowded) placed.push(label);
    layouts.set(id, { isCovered, isExpanded, label: label && { top: label.top, isCrowded } });
  }
  return layouts;
}
