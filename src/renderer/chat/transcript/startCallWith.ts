import type { Texts } from '../../../foundation/messages/texts.ts';
import { confirmDialog } from '../../platform/app-kit/dialog/ask.ts';
import { text } from './messages.ts';

export interface CallStartDeps<Options> {
  texts: Texts;
  readCall(): { phase: string; agentId: string | null };
  readCurrentAgentId(): string | null;
  /** Null while nobody is signed in. */
  readUserName(): string | null;
  /** The dictation, which may have the microphone. */
  dictation: { stop(): void };
  startCall(agentId: string, options: Options & { userName: string | null }): Promise<void>;
}

const underway = ['connecting', 'live', 'reconnecting', 'ending'];

// LATER(voice): the header's call button calls this, and the dock shows the call's popover.
export async function startCallWith<Options extends object>(
  deps: CallStartDeps<Options>,
  callee: { id: string; name: string },
  options: Options,
): Promise<void> {
  const { say } = deps.texts;
  const { phase, agentId } = deps.readCall();
  if (underway.includes(phase) && agentId !== callee.id) {
    const isConfirmed = await confirmDialog({
      title: say(text.switchCallTitle),
      description: say(text.switchCallDescription, { calleeName: callee.name }),
      confirmLabel: say(text.switchCall),
      cancelLabel: say(text.cancel),
      destructive: true,
    });
    if (!isConfirmed || deps.readCurrentAgentId() !== callee.id) return;
  }
  deps.dictation.stop();
  await deps.startCall(callee.id, { ...options, userName: deps.readUserName() });
}
