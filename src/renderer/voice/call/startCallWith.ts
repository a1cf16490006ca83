import type { Texts } from '../../../foundation/messages/texts.ts';
import type { Client } from '../../client/client.ts';
import { VoiceCallPhases } from '../../client/speech/calls/callPhases.ts';
import { confirmDialog } from '../../platform/app-kit/dialog/ask.ts';
import { text } from '../messages.ts';

/** Calls a Bot. A call that goes on with another one ends only if the user says so. */
export async function startCallWith(
  { voiceCalls, selection }: Pick<Client, 'voiceCalls' | 'selection'>,
  { say }: Texts,
  callee: { id: string; name: string },
): Promise<void> {
  const call = voiceCalls.snapshots.get();
  if (VoiceCallPhases.isCallUnderway(call?.phase) && call?.agentId !== callee.id) {
    const isConfirmed = await confirmDialog({
      title: say(text.switchCallTitle),
      description: say(text.switchCallDescription, { calleeName: callee.name }),
      confirmLabel: say(text.switchCall),
      cancelLabel: say(text.cancel),
      destructive: true,
    });
    if (!isConfirmed || selection.readCurrentAgentId() !== callee.id) return;
  }
  voiceCalls.startVoiceCall(callee.id);
}
