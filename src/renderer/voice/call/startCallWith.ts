import type { Texts } from '../../../foundation/messages/texts.ts';
import type { Client } from '../../client/client.ts';
import { confirmDialog } from '../../platform/app-kit/dialog/ask.ts';
import { text } from './messages.ts';

/** Calls a Bot. Another call that goes on, in whatever window, ends only if the user says so. */
export async function startCallWith(
  { voiceCalls, voiceFloor, selection }: Pick<Client, 'voiceCalls' | 'voiceFloor' | 'selection'>,
  { say }: Texts,
  callee: { id: string; name: string },
): Promise<void> {
  const isCalledHere = voiceFloor.own.get() === 'call' && voiceCalls.snapshots.get()?.agentId === callee.id;
  if (voiceFloor.snapshots.get() === 'call' && !isCalledHere) {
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
