import { useReducer, useRef, useState } from 'react';
import type { TextingLineStore } from '../../client/channels/textingLine.ts';
import { useAction } from '../../client/actions/useAction.ts';
import {
  type LinkAddress,
  type LinkEvent,
  type LinkStep,
  reduceLinkStep,
  type SentCode,
} from './linkStep.ts';

/** Leads through the steps that link a phone. */
export function useTextingLineLink(line: Pick<TextingLineStore, 'send' | 'confirm'>, firstStep: LinkStep) {
  const [step, dispatch] = useReducer(reduceLinkStep, firstStep);
  const [code, setCode] = useState('');
  /** The call whose failure is shown. */
  const [phase, setPhase] = useState<'send' | 'confirm' | null>(null);
  /** The number of the newest call. The answer to an older one changes nothing, unless it has linked the phone. */
  const newest = useRef(0);

  const send = useAction(async (address: LinkAddress) => {
    const run = ++newest.current;
    setPhase('send');
    const result = await line.send(address);
    if (run !== newest.current) return;
    if (result.kind === 'sent') setCode('');
    dispatch({ kind: 'sent', address, result });
  });
  const confirm = useAction(async (sent: SentCode, typed: string, confirmMove: boolean) => {
    const run = ++newest.current;
    setPhase('confirm');
    const result = await line.confirm({ codeId: sent.codeId, code: typed, confirmMove });
    if (result.kind === 'linked') newest.current++;
    else if (run !== newest.current) return;
    if (result.kind === 'wrong_code') setCode('');
    dispatch({ kind: 'confirmed', code: typed, sent, result });
  });
  return {
    step,
    code,
    setCode,
    apply(event: LinkEvent) {
      // Once the user changes the number, the answer about the last one's code no longer matters.
      if (event.kind === 'change_number') newest.current++;
      setPhase(null);
      dispatch(event);
    },
    send,
    confirm,
    failure: phase && { send, confirm }[phase].failure,
  };
}

export type TextingLineLink = ReturnType<typeof useTextingLineLink>;
