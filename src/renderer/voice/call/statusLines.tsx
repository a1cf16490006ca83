import type { CallFault } from '../../client/speech/calls/callFailure.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStatusText } from '../../platform/overlays/announcements.ts';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { text } from './messages.ts';

export function VoiceCallFaultStatus({ fault, name }: { fault: CallFault | null; name: string }) {
  const say = useTranslate();
  const words = fault && say(fault === 'relay' ? text.relayFault : text.toolFault, { name });
  useStatusText(words);
  return (
    fault && (
      <p className="tamb-voice-call__note" data-voice-call-fault={fault} data-voice-call-status="wrap">
        <Icon name="warning" size="sm" aria-hidden />
        {words}
      </p>
    )
  );
}

export function VoiceCallMissingMicrophoneStatus({ name }: { name: string }) {
  const words = useTranslate()(text.microphoneMissing, { name });
  useStatusText(words);
  return (
    <p className="tamb-voice-call__note" data-voice-call-microphone="missing" data-voice-call-status="wrap">
      <Icon name="microphone-slash" size="sm" aria-hidden />
      {words}
    </p>
  );
}
