import { useEffect, useId } from 'react';
import { shownValue } from '../../foundation/resources/readState.ts';
import { useKeyedStoreRead } from '../client/reads/useStoreRead.ts';
import type { AgentRow } from '../client/roster/agentRow.ts';
import { useClient } from '../client/useClient.tsx';
import { InfoPaneEmptyCopy } from '../platform/app-kit/info-pane/emptyStates.tsx';
import { InfoPaneCardList } from '../platform/app-kit/info-pane/sections.tsx';
import { useTranslate } from '../platform/messages/useTranslate.ts';
import { useStoreSelector } from '../platform/stores/useStoreSelector.ts';
import { useNowMs } from '../platform/timing/useNowMs.ts';
import { text } from './messages.ts';
import { RoutineRow } from './RoutineRow.tsx';

const routinesRead = { name: 'automations', copy: text.readFailed };

/** The zone that the user's Bots were told. */
function useViewerZone(): string {
  const { timeZone } = useClient();
  useEffect(() => void timeZone.load(), [timeZone]);
  const known = useStoreSelector(timeZone.snapshots, shownValue);
  return known?.override ?? known?.detected ?? new Intl.DateTimeFormat().resolvedOptions().timeZone;
}

/** Oldest first, so that no switch moves a row. */
export function BotRoutinesList({ agent }: { agent: AgentRow }) {
  const say = useTranslate();
  const headingId = useId();
  const viewer = { referenceMs: useNowMs(), timeZone: useViewerZone() };
  const read = useKeyedStoreRead(routinesRead, agent.id, useClient().automations);
  const none = <InfoPaneEmptyCopy>{say(text.empty)}</InfoPaneEmptyCopy>;
  return (
    <section className="tamb-routines">
      <h3 id={headingId} hidden>
        {say(text.routines)}
      </h3>
      {read.row({
        unavailable: none,
        value: (routines) =>
          routines.length === 0 ? (
            none
          ) : (
            <InfoPaneCardList labelledBy={headingId}>
              {routines
                .toSorted((a, b) => a.createdAt - b.createdAt)
                .map((routine) => (
                  <RoutineRow key={routine.id} agentId={agent.id} {...{ routine, viewer }} />
                ))}
            </InfoPaneCardList>
          ),
      })}
    </section>
  );
}
