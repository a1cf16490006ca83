import type { Figure } from '../../drawing/figure.ts';
import { shapeFigure } from '../../drawing/shapes.ts';
import { type Labeller, MINOR_SIZE } from '../../text/labels.ts';
import { STRONG } from '../../text/runs.ts';
import type { Participant, Step } from './parse.ts';

export const LOOP_WIDTH = 28;
export const NOTE_GAP = 12;
const HEAD_GAP = 28;

export const messageLabel = (label: Labeller, { text, number }: Extract<Step, { kind: 'message' }>) =>
  label(number === undefined ? text : `<b>${number}</b>  ${text}`, { size: MINOR_SIZE, maxWidth: 220 });

export const noteFigure = (label: Labeller, text: string) =>
  shapeFigure('note', label(text, { size: MINOR_SIZE }));

export const headFigure = (label: Labeller, { name, isActor }: Participant) =>
  shapeFigure(
    isActor ? 'stadium' : 'box',
    label(isActor ? `fa:fa-person ${name}` : name, { style: STRONG, maxWidth: 150 }),
  );

const flattened = (steps: readonly Step[]): Step[] =>
  steps.flatMap((step) =>
    step.kind === 'fragment' ? step.branches.flatMap((branch) => flattened(branch.steps)) : [step],
  );

/** The x of each lifeline: as close together as heads, messages and notes allow. */
export function placeLifelines(
  participants: readonly Participant[],
  heads: readonly Figure[],
  steps: readonly Step[],
  label: Labeller,
): number[] {
  const halfHead = (index: number) => (heads[index]?.w ?? 0) / 2;
  const needs = heads.map((_, right) => ({
    left: right - 1,
    right,
    distance: halfHead(right - 1) + halfHead(right) + HEAD_GAP,
  }));
  const needBeside = (index: number, side: 'left' | 'right', distance: number) =>
    needs.push(
      side === 'left'
        ? { left: index - 1, right: index, distance }
        : { left: index, right: index + 1, distance },
    );

  for (const step of flattened(steps)) {
    if (step.kind === 'message') {
      const width = messageLabel(label, step).width + 32;
      const head = participants[step.to]?.isCreated ? halfHead(step.to) : 0;
      if (step.from === step.to) needBeside(step.from, 'right', width + LOOP_WIDTH);
      else
        needs.push({
          left: Math.min(step.from, step.to),
          right: Math.max(step.from, step.to),
          distance: width + head,
        });
    } else if (step.kind === 'note' && step.first === step.last) {
      const { w } = noteFigure(label, step.text);
      if (step.side !== 'over') needBeside(step.first, step.side, w + 2 * NOTE_GAP);
      else for (const side of ['left', 'right'] as const) needBeside(step.first, side, w / 2 + NOTE_GAP);
    }
  }

  const byRight = Map.groupBy(
    needs.filter(({ left }) => left >= 0),
    ({ right }) => right,
  );
  const xs: number[] = [];
  for (const index of heads.keys())
    xs.push(
      Math.max(0, ...(byRight.get(index) ?? []).map(({ left, distance }) => (xs[left] ?? 0) + distance)),
    );
  return xs;
}
