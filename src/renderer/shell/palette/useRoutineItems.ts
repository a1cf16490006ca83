import { useEffect, useMemo, useState } from 'react';
import { type RoutineOfBot, routinesOfBotsIn } from '../../../contracts/coordinator/routine.ts';
import { isServerHosted } from '../../client/roster/agentRow.ts';
import { useClient } from '../../client/useClient.tsx';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { describeRoutineTrigger } from '../../routines/triggers/describeRoutineTrigger.ts';
import { useViewpoint } from '../../routines/useViewpoint.ts';
import type { PaletteItem } from './paletteItem.ts';

/** The routines of all Bots, read when the first letter is typed. Without them the palette finds the rest. */
export function useRoutineItems(isWanted: boolean): PaletteItem[] {
  const { source, roster } = useClient();
  const texts = useTexts();
  const { referenceMs, timeZone } = useViewpoint();
  const [routines, setRoutines] = useState<RoutineOfBot[] | null>(null);
  const isDue = isWanted && routines === null;
  useEffect(() => {
    if (!isDue) return;
    const left = new AbortController();
    source.listAllAutomations({ signal: left.signal, demand: 'background' }).then(
      (list) => setRoutines(routinesOfBotsIn(list)),
      () => {},
    );
    return () => left.abort();
  }, [source, isDue]);
  return useMemo(
    () =>
      (isWanted ? (routines ?? []) : []).flatMap((routine) => {
        const agent = roster.agentNow(routine.agentId);
        if (!agent) return [];
        const viewer = { referenceMs, timeZone, approximate: isServerHosted(agent) };
        return {
          kind: 'routine',
          ...routine,
          schedule: describeRoutineTrigger(texts, routine.automation, viewer),
        };
      }),
    [isWanted, routines, roster, texts, referenceMs, timeZone],
  );
}
