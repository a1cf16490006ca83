import { useState } from 'react';
import type { PhoneCall } from '../../../card-formats/phoneCall.ts';
import { useClient } from '../../client/useClient.tsx';
import { useTimedFlag } from '../../platform/timing/useTimedFlag.ts';
import type { OutboundControl } from './phoneCallStatus.ts';

export interface PhoneCallControl {
  /** Asked for, and not yet seen in the call. */
  pending: OutboundControl | null;
  /** `refused`: the call had moved on by then. */
  outcome: 'refused' | 'failed' | null;
  send(control: OutboundControl): Promise<void>;
}

/** What is asked for mostly shows in the call within a second or two; after this it was lost. */
const PENDING_FOR_MS = 15_000;

/** Steps into a phone call that the Bot has placed. */
export function usePhoneCallControl(agentId: string, call: PhoneCall): PhoneCallControl {
  const { source } = useClient();
  const [sent, setSent] = useState<{ control: OutboundControl; seen: PhoneCall } | null>(null);
  const [isFresh, setFresh] = useTimedFlag(PENDING_FOR_MS);
  const [outcome, setOutcome] = useState<PhoneCallControl['outcome']>(null);
  const hasMovedOn =
    sent?.control === 'retry_recording'
      ? sent.seen.recording?.status !== call.recording?.status
      : sent?.seen.status !== call.status;
  return {
    pending: isFresh && sent && !hasMovedOn ? sent.control : null,
    outcome,
    async send(control) {
      setSent({ control, seen: call });
      setFresh(true);
      setOutcome(null);
      const result = await source
        .controlOutboundCall({ agentId, outboundCallId: call.callId, control })
        .then(({ accepted }) => (accepted ? null : ('refused' as const)))
        .catch(() => 'failed' as const);
      setOutcome(result);
      if (result !== null) setFresh(false);
    },
  };
}
