import type { Drawing } from '../../drawing.ts';
import { boxAt, type Point } from '../../geometry.ts';
import type { Content } from '../../svgWriter.ts';
import { type Labeller, MINOR_SIZE } from '../../text/labels.ts';
import { STRONG } from '../../text/runs.ts';
import { writeSvgText } from '../../text/svgText.ts';
import type { GitLook } from './drawHorizontal.ts';
import type { Commit, GitGraph } from './parse.ts';
import { DOT_RADIUS, drawDot, drawLink, drawPill, pillWidth } from './parts.ts';

const LANE_WIDTH = 22;
const ROW_HEIGHT = 28;
const TEXT_GAP = 14;
const PILL_GAP = 6;

/** Gives each commit a row, with the branches that end there, its tags and its text beside it. */
export function drawUprightGraph(
  { direction, branches, heads, commits }: GitGraph,
  { showsBranches, showsTexts, colourOf }: GitLook,
  label: Labeller,
): Drawing {
  const textLeft = (branches.length - 1) * LANE_WIDTH + DOT_RADIUS + TEXT_GAP;
  const places = new Map<Commit, Point>();
  let right = textLeft;
  let height = 0;
  const rows = commits.map((commit) => {
    const texts = label(showsTexts ? commit.text : '', { size: MINOR_SIZE, maxWidth: 320 });
    const rowHeight = Math.max(ROW_HEIGHT, texts.height + 8);
    const y = (height + rowHeight / 2) * (direction === 'BT' ? -1 : 1);
    height += rowHeight;
    places.set(commit, { x: branches.indexOf(commit.branch) * LANE_WIDTH, y });

    const endingHere = showsBranches ? branches.filter((branch) => heads.get(branch) === commit) : [];
    let left = textLeft;
    const pills = [
      ...endingHere.map((branch) => ({ written: branch, style: STRONG, colour: colourOf(branch) })),
      ...commit.tags.map((tag) => ({ written: tag, style: 0, colour: colourOf(commit.branch) })),
    ].map(({ written, style, colour }): Content => {
      const text = label(written, { size: 11, style, maxWidth: Infinity });
      const pill = drawPill(text, left, y, colour);
      left += pillWidth(text) + PILL_GAP;
      return pill;
    });
    right = Math.max(right, left + texts.width);
    return [pills, writeSvgText(texts, left, y - texts.height / 2)];
  });

  const placeOf = (commit: Commit) => places.get(commit) ?? { x: 0, y: 0 };
  return {
    content: [
      commits.map((commit) =>
        commit.parents.map((parent, index) =>
          drawLink(placeOf(parent), placeOf(commit), {
            isUpright: true,
            isMerge: index > 0,
            bend: ROW_HEIGHT,
            colour: colourOf(index > 0 ? parent.branch : commit.branch),
          }),
        ),
      ),
      commits.map((commit) => drawDot(commit.sort, placeOf(commit), colourOf(commit.branch))),
      rows,
    ],
    bounds: boxAt(-DOT_RADIUS, direction === 'BT' ? -height : 0, right + DOT_RADIUS, height),
  };
}
