import { type CSSProperties, useState } from 'react';
import { digitAt, stripCells } from './digitRoll.ts';
import { useDigitRoll } from './useDigitRoll.ts';
import { useFadeIn } from './useFadeIn.ts';

export interface NumberFlowDigitProps {
  digit: number;
  max: number;
  trend: number;
  duration: number;
  bleed: string;
  animated: boolean;
  /** New in the number, so it fades in while it rolls up from 0. */
  entering: boolean;
}

interface RollState {
  isRolling: boolean;
  from: number;
  to: number;
  rollId: number;
  settled: number;
  last: number;
}

export function NumberFlowDigit({
  digit,
  max,
  trend,
  duration,
  bleed,
  animated,
  entering,
}: NumberFlowDigitProps) {
  const [state, setState] = useState<RollState>(() => {
    const isRolling = entering && animated;
    return { isRolling, from: 0, to: digit, rollId: isRolling ? 1 : 0, settled: digit, last: digit };
  });
  const next = nextRoll(state, digit, animated);
  if (next !== state) setState(next);
  const { isRolling, from, to, rollId, settled } = next;

  const { fade, y } = useDigitRoll({
    from,
    to,
    max,
    trend,
    duration,
    rollId,
    enabled: isRolling,
    onComplete: () => setState((old) => ({ ...old, isRolling: false, settled: old.to })),
  });
  const fadesIn = useFadeIn(entering);
  if (!isRolling)
    return (
      <span className="zellds-number-digit" data-entering={fadesIn}>
        {settled}
      </span>
    );
  return (
    <span
      className="zellds-number-digit"
      data-entering={fadesIn}
      style={{ '--zell-number-flow-bleed': bleed } as CSSProperties}
    >
      <span className="zellds-number-width">{digit}</span>
      <span ref={fade} className="zellds-number-window">
        <span ref={y} className="zellds-number-strip">
          {Array.from({ length: stripCells(max) }, (_, cell) => (
            <span key={cell}>{digitAt(cell, max)}</span>
          ))}
        </span>
      </span>
    </span>
  );
}

function nextRoll(state: RollState, digit: number, animated: boolean): RollState {
  if (digit === state.last) {
    return state.isRolling && !animated ? { ...state, isRolling: false, settled: digit } : state;
  }
  if (!animated) return { ...state, isRolling: false, settled: digit, to: digit, last: digit };
  return {
    isRolling: true,
    from: state.isRolling ? state.to : state.settled,
    to: digit,
    rollId: state.rollId + 1,
    settled: state.settled,
    last: digit,
  };
}
