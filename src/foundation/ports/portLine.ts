import { createEndPair, closeEnd, holdEnd, type PortEnd, sendFrom } from './portEnd.ts';
import type { PortFrame } from './portFrame.ts';

/** Carries any number of ports over one line to another process. */
export interface PortLine {
  receive(frame: PortFrame): void;
  /** Gives an end to the other side, under the returned number. */
  handOver(end: PortEnd): number;
  /** Ties an end to a number that both sides know already. */
  tie(number: number, end: PortEnd): void;
  /** The other side is gone, and so is all that it held. */
  leave(): void;
}

export function createPortLine(line: { send(frame: PortFrame): void; nextNumber(): number }): PortLine {
  const ends = new Map<number, PortEnd>();
  let isGone = false;

  const tie = (number: number, end: PortEnd) => {
    if (isGone) return closeEnd(end);
    if (ends.has(number)) throw new RangeError(`port number ${number} is taken`);
    ends.set(number, end);
    // At once, so that what a process posts just before it exits still leaves it.
    holdEnd(end, () => forward(number, end));
  };
  const handOver = (end: PortEnd) => {
    const number = line.nextNumber();
    tie(number, end);
    return number;
  };
  const forward = (number: number, end: PortEnd) => {
    for (let next = end.waiting.shift(); next; next = end.waiting.shift()) {
      if (next.kind === 'value') {
        // The value goes first: an end that is handed over may have values waiting, which need a holder there.
        const numbered = next.ends.map((given) => [line.nextNumber(), given] as const);
        line.send({ kind: 'value', end: number, value: next.value, ends: numbered.map(([given]) => given) });
        for (const [given, givenEnd] of numbered) tie(given, givenEnd);
      } else {
        ends.delete(number);
        closeEnd(end);
        line.send({ kind: 'close', end: number });
      }
    }
  };
  const adopt = (number: number): PortEnd => {
    const [ours, theirs] = createEndPair();
    tie(number, theirs);
    return ours;
  };

  return {
    handOver,
    tie,
    receive(frame) {
      if (isGone) return;
      const end = ends.get(frame.end);
      if (frame.kind === 'value') {
        const carried = frame.ends.map(adopt);
        if (end) sendFrom(end, frame.value, carried);
        else carried.forEach(closeEnd);
      } else if (end) {
        ends.delete(frame.end);
        closeEnd(end);
      }
    },
    leave() {
      isGone = true;
      for (const end of ends.values()) closeEnd(end);
      ends.clear();
    },
  };
}
