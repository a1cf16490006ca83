import {
  learningPrompts,
  type TeachRecordingStatus,
  teachRecordingStatus,
} from '../../../contracts/coordinator/teachRecording.ts';
import { createCell } from '../../../foundation/resources/cell.ts';
import type { RpcValidator } from '../../../foundation/validate/rpcValidator.ts';
import type { Client } from '../../client/client.ts';
import { sendPromptWithEffects } from '../../client/send/sendPrompt.ts';
import { malformedReplyFailure } from '../../client/transport/failures.ts';

function checked<T>(validator: RpcValidator<T>, reply: unknown): T {
  const read = validator.check(reply, []);
  if (!read.ok) throw malformedReplyFailure('The answer about the recording is malformed.');
  return read.value;
}

export type TeachRecording = ReturnType<typeof createTeachRecording>;

/** The user shows one Bot a task. The box holds the recording, so it outlives the view that began it. */
export function createTeachRecording(client: Client, agentId: string) {
  const { source } = client;
  const status = createCell<TeachRecordingStatus>(
    { state: 'idle', agentId: null },
    { name: 'teach-recording' },
  );
  const sent = new Set<string>();
  let newest = 0;

  async function follow(answer: Promise<unknown>): Promise<void> {
    const own = ++newest;
    const told = checked(teachRecordingStatus, await answer);
    if (own === newest) status.set(told);
  }

  /** A prompt is confirmed once the journal has it, so that a crash in between can't lose it. */
  async function sendLearningPrompts(): Promise<void> {
    for (const { promptId, prompt } of checked(
      learningPrompts,
      await source.takeTeachLearningPrompts({ agentId }),
    )) {
      if (sent.has(promptId)) continue;
      sent.add(promptId);
      await sendPromptWithEffects(client, { agentId, prompt, initiator: 'teach_recording' }).catch(
        (error: unknown) => {
          sent.delete(promptId);
          throw error;
        },
      );
      await source.confirmTeachLearningPrompt({ promptId });
    }
  }

  return {
    status,
    async catchUp() {
      await follow(source.getTeachRecordingStatus());
      await sendLearningPrompts();
    },
    start: () => follow(source.startTeachRecording({ agentId })),
    async stop({ save }: { save: boolean }) {
      await follow(source.stopTeachRecording({ agentId, save }));
      if (save) await sendLearningPrompts();
    },
  };
}
