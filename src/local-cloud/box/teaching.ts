import { randomUUID } from 'node:crypto';
import type { LearningPrompt, TeachRecordingStatus } from '../../contracts/coordinator/teachRecording.ts';
import { checkedCommands, type GatewayCommands } from '../gateway/command.ts';
import type { CloudAccount } from '../world/accounts.ts';
import { Refused } from '../world/refused.ts';

interface Teaching {
  status: TeachRecordingStatus;
  prompts: (LearningPrompt & { agentId: string })[];
}

const IDLE: TeachRecordingStatus = { state: 'idle', agentId: null };
const PROMPT = 'I showed you a task on your computer. Learn it from the recording.';

/** Nothing is filmed: only the states and the prompts are real. */
export function teachingCommands(): GatewayCommands {
  const boxes = new WeakMap<CloudAccount, Teaching>();
  const of = (account: CloudAccount) => {
    const box = boxes.get(account) ?? { status: IDLE, prompts: [] };
    boxes.set(account, box);
    return box;
  };
  return checkedCommands({
    getTeachRecordingStatus: (_, { account }) => of(account).status,
    startTeachRecording({ agentId }, { account }) {
      const box = of(account);
      if ((box.status.agentId ?? agentId) !== agentId)
        throw new Refused('conflict', 'Another Bot is being taught.');
      return (box.status = { state: 'recording', agentId });
    },
    stopTeachRecording({ agentId, save }, { account }) {
      const box = of(account);
      if (box.status.agentId !== agentId) return box.status;
      if (save) box.prompts.push({ promptId: randomUUID(), agentId, prompt: PROMPT });
      return (box.status = IDLE);
    },
    takeTeachLearningPrompts: ({ agentId }, { account }) =>
      of(account).prompts.filter((one) => one.agentId === agentId),
    confirmTeachLearningPrompt({ promptId }, { account }) {
      const box = of(account);
      box.prompts = box.prompts.filter((one) => one.promptId !== promptId);
      return null;
    },
  });
}
