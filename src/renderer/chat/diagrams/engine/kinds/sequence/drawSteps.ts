import { invariant } from '../../../../../../foundation/errors/invariant.ts';
import { courseAlong, drawConnector } from '../../drawing/connector.ts';
import { shapeFigure } from '../../drawing/shapes.ts';
import { type Box, boxAround, boxAt, boxOf } from '../../geometry.ts';
import { ink, plainSurface } from '../../palette.ts';
import { type Content, coordinates, movedTo, path, rect } from '../../svgWriter.ts';
import { type Labeller, MINOR_SIZE } from '../../text/labels.ts';
import { STRONG } from '../../text/runs.ts';
import { haloOf, writeLabel, writeSvgText } from '../../text/svgText.ts';
import { LOOP_WIDTH, messageLabel, NOTE_GAP, noteFigure } from './layout.ts';
import type { Lifeline } from './lifeline.ts';
import type { Step } from './parse.ts';

type StepOf<Kind> = Extract<Step, { kind: Kind }>;

const STEP_GAP = 16;
const FRAGMENT_PADDING = 14;

/** Draws the steps from the top down. What lies `behind` goes beneath the lifelines. */
export function drawSteps(steps: readonly Step[], lifelines: readonly Lifeline[], label: Labeller) {
  const behind: Content[] = [];
  const inFront: Content[] = [];
  /** Participants that are created or destroyed with their next message. */
  const pending = { create: new Set<Lifeline>(), destroy: new Set<Lifeline>() };
  let y = 0;

  function lifelineOf(index: number): Lifeline {
    const lifeline = lifelines[index];
    invariant(lifeline, 'A step names a participant without a lifeline');
    return lifeline;
  }

  function drawMessage(step: StepOf<'message'>): Box {
    const [from, to] = [lifelineOf(step.from), lifelineOf(step.to)];
    const text = messageLabel(label, step);
    const side = to.x < from.x ? -1 : 1;
    const top = y + STEP_GAP;
    const start = { x: from.edgeX(side), y: from === to ? top : top + text.height + 3 };
    y = from === to ? top + Math.max(20, text.height) : start.y;
    if (step.activation === '+') to.activate(y);
    const isCreating = pending.create.delete(to);
    const end = { x: isCreating ? to.x - (side * to.head.w) / 2 : to.edgeX(from === to ? 1 : -side), y };
    if (step.activation === '-') from.deactivate(y);
    if (isCreating) to.beginAt(y);
    for (const party of [from, to]) if (pending.destroy.delete(party)) party.endAt(y + 10);

    const crossesLifeline = Math.abs(step.to - step.from) > 1;
    const turn = start.x + LOOP_WIDTH;
    const points = from === to ? [start, { x: turn, y: top }, { x: turn, y }, end] : [start, end];
    const centre =
      from === to
        ? { x: turn + 8 + text.width / 2, y: (top + y) / 2 }
        : { x: (start.x + end.x) / 2, y: top + text.height / 2 };
    inFront.push(
      drawConnector(courseAlong(points, step.look), step.look),
      writeLabel(text, centre, crossesLifeline ? haloOf(ink.ground) : {}),
    );
    if (isCreating) y += to.head.h / 2;
    return boxAround([
      ...points,
      { x: from.x, y },
      { x: to.x + (isCreating ? (side * to.head.w) / 2 : 0), y },
      boxOf({ ...centre, w: text.width, h: text.height }),
    ]);
  }

  function drawNote({ side, first, last, text }: StepOf<'note'>): Box {
    const [a, b] = [lifelineOf(first).x, lifelineOf(last).x];
    const natural = noteFigure(label, text);
    const size = { w: Math.max(natural.w, Math.abs(b - a) + 2 * NOTE_GAP), h: natural.h };
    const shift = side === 'over' ? 0 : (side === 'left' ? -1 : 1) * (size.w / 2 + NOTE_GAP);
    const frame = { x: (a + b) / 2 + shift, y: y + STEP_GAP + size.h / 2, ...size };
    inFront.push(movedTo(frame, shapeFigure('note', label(text, { size: MINOR_SIZE }), {}, size).content));
    y += STEP_GAP + size.h;
    return boxOf(frame);
  }

  function drawFragment({ keyword, colour, branches }: StepOf<'fragment'>): Box {
    const isPlain = keyword === 'rect';
    const tag = label(keyword, { size: MINOR_SIZE, style: STRONG });
    const top = y + STEP_GAP;
    const contents: Box[] = [];
    const headers = branches.map((branch) => {
      const text = label(isPlain ? '' : branch.text, { size: MINOR_SIZE, maxWidth: 260 });
      const header = { top: y + STEP_GAP, text };
      y += isPlain ? STEP_GAP / 2 : STEP_GAP + text.height;
      contents.push(...drawAll(branch.steps));
      return header;
    });
    y += FRAGMENT_PADDING;
    const inner = boxAround(contents);
    const left = inner.left - FRAGMENT_PADDING;
    const textLeft = left + tag.width + 24;
    const box = {
      left,
      top,
      bottom: y,
      right: Math.max(inner.right, ...headers.map(({ text }) => textLeft + text.width)) + FRAGMENT_PADDING,
    };

    if (isPlain) behind.unshift(rect(box, { rx: 8, fill: colour ?? ink.line, opacity: 0.1 }));
    else
      inFront.push(
        rect(box, { rx: 8, fill: 'none', stroke: ink.border }),
        rect(boxAt(left + 3, top + 3, tag.width + 12, tag.height + 2), { rx: 5, ...plainSurface }),
        writeSvgText(tag, left + 9, top + 4, { fill: ink.muted }),
        headers.map((header, index) => [
          index > 0 &&
            path(coordinates`M${left} ${header.top}H${box.right}`, {
              stroke: ink.border,
              'stroke-dasharray': '4 4',
            }),
          writeSvgText(header.text, textLeft, header.top + 4, { fill: ink.muted }),
        ]),
      );
    return box;
  }

  function drawAll(own: readonly Step[]): Box[] {
    return own.flatMap((step) => {
      if (step.kind === 'message') return drawMessage(step);
      if (step.kind === 'note') return drawNote(step);
      if (step.kind === 'fragment') return drawFragment(step);
      const lifeline = lifelineOf(step.participant);
      if (step.kind === 'create' || step.kind === 'destroy') pending[step.kind].add(lifeline);
      else lifeline[step.kind](y);
      return [];
    });
  }

  const boxes = drawAll(steps);
  return { behind, inFront, boxes, bottom: y + STEP_GAP };
}
