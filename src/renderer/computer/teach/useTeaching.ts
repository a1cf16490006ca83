import { type RefObject, useEffect, useMemo } from 'react';
import { useAction } from '../../client/actions/useAction.ts';
import { useClient } from '../../client/useClient.tsx';
import { reportOutcome } from '../../platform/errorReports.ts';
import type { GuestHandle } from '../../platform/guests/openGuest.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { RECONNECT_SCRIPT, teachRecordingInjectedScript } from './injectedScript.ts';
import { createTeachRecording } from './teachRecording.ts';

export type Teaching = ReturnType<typeof useTeaching>;

async function preparePage(page: GuestHandle | null): Promise<void> {
  const isReady = async () => (await page?.run(teachRecordingInjectedScript(false))) === true;
  if (await isReady()) return;
  await page?.run(RECONNECT_SCRIPT);
  if (!(await isReady())) throw new Error('The screen isn’t ready for a recording.');
}

export function useTeaching(agentId: string, page: RefObject<GuestHandle | null>, isPainted: boolean) {
  const client = useClient();
  const recording = useMemo(() => createTeachRecording(client, agentId), [client, agentId]);
  useEffect(() => {
    if (isPainted) reportOutcome('teach-recording', recording.catchUp());
  }, [recording, isPainted]);
  const status = useStore(recording.status);
  const command = useAction(async (step: 'start' | 'finish' | 'discard') => {
    if (step !== 'start') return recording.stop({ save: step === 'finish' });
    await preparePage(page.current);
    await recording.start();
  });
  return { isRecording: status.state === 'recording' && status.agentId === agentId, command };
}
