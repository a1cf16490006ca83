import type { CallFault } from '../../client/speech/calls/callState.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { text } from '../messages.ts';

export function VoiceCallFaultStatus({ fault, name }: { fault: CallFault | null; name: string }) {
  const say = useTranslate();
  return (
    fault && (
      <p
        role="status"
        className="tamb-voice-call__note"
        data-voice-call-fault={fault}
        data-voice-call-status="wrap"
      >
        <Icon name="warning" size="sm" aria-hidden />
        {say(fault === 'relay' ? text.relayFault : text.toolFault, { name })}
      </p>
    )
  );
}

export function VoiceCallMissingMicrophoneStatus({ name }: { name: string }) {
  const say = useTranslate();
  return (
    <p
      role="status"
      className="tamb-voice-call__note"
      data-voice-call-microphone="missing"
      data-voice-call-status="wrap"
    >
      <Icon name="microphone-slash" size="sm" aria-hidden />
      {say(text.microphoneMissing, { name })}
    </p>
  );
}
