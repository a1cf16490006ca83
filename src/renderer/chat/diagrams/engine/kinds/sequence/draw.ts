import type { DrawDiagram } from '../../drawing.ts';
import { boxAround, grown } from '../../geometry.ts';
import { ink } from '../../palette.ts';
import { rect } from '../../svgWriter.ts';
import { MINOR_SIZE } from '../../text/labels.ts';
import { writeLabel } from '../../text/svgText.ts';
import { drawSteps } from './drawSteps.ts';
import { headFigure, placeLifelines } from './layout.ts';
import { createLifeline } from './lifeline.ts';
import { parseSequenceDiagram } from './parse.ts';

export const drawSequenceDiagram: DrawDiagram = (source, label) => {
  const { title, participants, steps } = parseSequenceDiagram(source);
  const heads = participants.map((participant) => headFigure(label, participant));
  const xs = placeLifelines(participants, heads, steps, label);
  const lifelines = heads.map((head, index) => createLifeline(head, xs[index] ?? 0));
  const { behind, inFront, boxes, bottom } = drawSteps(steps, lifelines, label);
  const lines = lifelines.map((lifeline) => lifeline.finish(bottom));

  const groups = [...Map.groupBy(lines, (_, index) => participants[index]?.group)].flatMap(
    ([group, members]) => {
      if (!group) return [];
      const inner = grown(boxAround(members.map(({ bounds }) => bounds)), 8);
      const text = label(group.title, { size: MINOR_SIZE, maxWidth: inner.right - inner.left });
      const bounds = { ...inner, top: inner.top - (group.title ? text.height + 4 : 0) };
      const content = [
        rect(bounds, { rx: 8, fill: group.colour ?? ink.line, opacity: 0.12 }),
        writeLabel(
          text,
          { x: (inner.left + inner.right) / 2, y: inner.top - text.height / 2 + 2 },
          { fill: ink.muted },
        ),
      ];
      return { content, bounds };
    },
  );

  return {
    title,
    content: [groups.map(({ content }) => content), behind, lines.map(({ content }) => content), inFront],
    bounds: boxAround([...boxes, ...[...groups, ...lines].map(({ bounds }) => bounds)]),
  };
};
