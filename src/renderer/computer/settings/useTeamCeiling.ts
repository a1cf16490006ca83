import { useEffect } from 'react';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { useClient } from '../../client/useClient.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { text } from './messages.ts';

/** The freest permission that the team allows, and the note that says so. */
export function useTeamCeiling() {
  const say = useTranslate();
  const { teamPolicy } = useClient();
  useEffect(() => void teamPolicy.load(), [teamPolicy]);
  const read = useStore(teamPolicy.snapshots);
  const policy = shownValue(read);
  const ceiling = policy?.localToolPermissionCeiling;
  return {
    ceiling,
    isKnown: policy !== undefined,
    hasFailed: policy === undefined && read.status === 'failed',
    retry: () => void teamPolicy.refresh(),
    note: ceiling && say(text.atMost, { choice: say(text[ceiling]) }),
  };
}
