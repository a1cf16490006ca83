import { type RefObject, useEffect } from 'react';
import { useAction } from '../../client/actions/useAction.ts';
import { useClient } from '../../client/useClient.tsx';
import { reportOutcome } from '../../platform/errorReports.ts';
import type { GuestHandle } from '../../platform/guests/openGuest.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { endRecording } from './endRecording.ts';
import { RECONNECT_SCRIPT, teachRecordingInjectedScript } from './injectedScript.ts';
import { sendLearningPrompts } from './learningPrompts.ts';

export type Teaching = ReturnType<typeof useTeaching>;

async function preparePage(page: GuestHandle | null): Promise<void> {
  const isReady = async () => (await page?.run(teachRecordingInjectedScript(false))) === true;
  if (await isReady()) return;
  await page?.run(RECONNECT_SCRIPT);
  if (!(await isReady())) throw new Error('The screen isn’t ready for a recording.');
}

export function useTeaching(agentId: string, page: RefObject<GuestHandle | null>, isPainted: boolean) {
  const client = useClient();
  const { teachRecording } = client;
  useEffect(() => {
    if (!isPainted) return;
    reportOutcome('teach-recording', teachRecording.refresh());
    reportOutcome('teach-recording', sendLearningPrompts(client, agentId));
  }, [client, teachRecording, agentId, isPainted]);
  const status = useStore(teachRecording.snapshots);
  const command = useAction(async (step: 'start' | 'finish' | 'discard') => {
    if (step !== 'start') return endRecording(client, agentId, step);
    await preparePage(page.current);
    await teachRecording.start(agentId);
  });
  return { isRecording: status.state === 'recording' && status.agentId === agentId, command };
}
