import type { Drawing } from '../../drawing.ts';
import { boxAt, type Point } from '../../geometry.ts';
import { ink } from '../../palette.ts';
import { coordinates, path } from '../../svgWriter.ts';
import { type Labeller, MINOR_SIZE } from '../../text/labels.ts';
import { STRONG } from '../../text/runs.ts';
import { haloOf, writeLabel } from '../../text/svgText.ts';
import type { Commit, GitGraph } from './parse.ts';
import { DOT_RADIUS, drawDot, drawLink, drawPill, pillWidth } from './parts.ts';

export interface GitLook {
  showsBranches: boolean;
  showsTexts: boolean;
  /** A commit stands next to its parents, whatever was committed between them. */
  isParallel: boolean;
  colourOf(branch: string): string;
}

const WIDEST_TEXT = 76;
const LEAST_COLUMN = 28;
const COLUMN_GAP = 10;
const TAG_STEP = 20;
const LANE_GAP = 14;
const NAME_GAP = 20;

/** The commits run to the right, and each has its text below. */
export function drawHorizontalGraph(
  { branches, commits }: GitGraph,
  { showsBranches, showsTexts, isParallel, colourOf }: GitLook,
  label: Labeller,
): Drawing {
  const columns = new Map<Commit, number>();
  const items = commits.map((commit, index) => {
    const column = isParallel
      ? Math.max(-1, ...commit.parents.map((parent) => columns.get(parent) ?? 0)) + 1
      : index;
    columns.set(commit, column);
    return {
      commit,
      column,
      text: label(showsTexts ? commit.text : '', { size: 11, maxWidth: WIDEST_TEXT }),
      tags: commit.tags.map((tag) => label(tag, { size: 11, maxWidth: 140 })),
    };
  });
  const byColumn = Map.groupBy(items, ({ column }) => column);
  let end = 0;
  const middles = Array.from({ length: byColumn.size }, (_, column) => {
    const own = byColumn.get(column) ?? [];
    const widths = own.flatMap(({ text, tags }) => [text.width, ...tags.map(pillWidth)]);
    const width = Math.max(LEAST_COLUMN, ...widths) + COLUMN_GAP;
    end += width;
    return end - width / 2;
  });
  const middleOf = (column: number) => middles[column] ?? 0;

  let bottom = 0;
  const lanes = new Map(
    branches.map((branch) => {
      const own = items.filter(({ commit }) => commit.branch === branch);
      const middle = bottom + Math.max(0, ...own.map(({ tags }) => tags.length)) * TAG_STEP + DOT_RADIUS + 2;
      bottom =
        middle + DOT_RADIUS + Math.max(0, ...own.map(({ text }) => text.width && text.height + 4)) + LANE_GAP;
      return [branch, middle];
    }),
  );
  const centreOf = (commit: Commit): Point => ({
    x: middleOf(columns.get(commit) ?? 0),
    y: lanes.get(commit.branch) ?? 0,
  });

  const names = branches.map((branch) => ({
    branch,
    y: lanes.get(branch) ?? 0,
    text: label(branch, { size: MINOR_SIZE, style: STRONG, maxWidth: 120 }),
  }));
  const namesWidth = showsBranches
    ? NAME_GAP + Math.max(...names.map(({ text }) => pillWidth(text)))
    : DOT_RADIUS;
  return {
    content: [
      showsBranches &&
        names.map(({ branch, y, text }) => [
          path(coordinates`M${-NAME_GAP} ${y}H${end}`, { stroke: ink.border, 'stroke-dasharray': '2 4' }),
          drawPill(text, -NAME_GAP - pillWidth(text), y, colourOf(branch)),
        ]),
      commits.map((commit) =>
        commit.parents.map((parent, index) => {
          // The link bends between two columns, where no text is in the way.
          const last = (index > 0 ? columns.get(commit) : (columns.get(parent) ?? 0) + 1) ?? 0;
          return drawLink(centreOf(parent), centreOf(commit), {
            isUpright: false,
            isMerge: index > 0,
            bend: middleOf(last) - middleOf(last - 1),
            colour: colourOf(index > 0 ? parent.branch : commit.branch),
          });
        }),
      ),
      items.map(({ commit, text, tags }) => {
        const centre = centreOf(commit);
        const colour = colourOf(commit.branch);
        return [
          drawDot(commit.sort, centre, colour),
          writeLabel(
            text,
            { x: centre.x, y: centre.y + DOT_RADIUS + 4 + text.height / 2 },
            { fill: ink.muted, ...haloOf(ink.ground) },
          ),
          tags.map((tag, index) =>
            drawPill(
              tag,
              centre.x - pillWidth(tag) / 2,
              centre.y - DOT_RADIUS - 2 - (index + 0.5) * TAG_STEP,
              colour,
            ),
          ),
        ];
      }),
    ],
    bounds: boxAt(-namesWidth, 0, namesWidth + end, bottom - LANE_GAP),
  };
}
