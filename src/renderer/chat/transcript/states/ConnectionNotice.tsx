import { type ReactNode, useState } from 'react';
import { realClock } from '../../../../foundation/clock.ts';
import { useReach } from '../../../client/box/reach.ts';
import { isServerHosted } from '../../../client/roster/agentRow.ts';
import { useClient } from '../../../client/useClient.tsx';
import { KitBannerButton } from '../../../platform/app-kit/banner/BannerFrame.tsx';
import { KitNotice } from '../../../platform/app-kit/banner/KitNotice.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { useStore, useStoreSelector } from '../../../platform/stores/useStoreSelector.ts';
import { useSteadyDeadline } from '../../../platform/timing/useDeadlineRerender.ts';
import type { ViewedChat } from '../useSteadyAgent.ts';
import './connectionNotice.css';
import { text } from './messages.ts';
import { dockTroubleOf } from './readTrouble.ts';
import { useRetry } from './useRetry.ts';

/** Most gaps close by themselves sooner, before anyone has to know. */
const BLIP_MS = 2000;

/** Says why the conversation on screen may be behind, and that older messages are searched. */
export function ConnectionNotice({ chat, isSearching }: { chat: ViewedChat; isSearching: boolean }) {
  const say = useTranslate();
  const retry = useRetry(chat);
  const reach = useReach(chat.agent);
  const { transcript, transcriptHold, isLineSettling } = useClient();
  const isBlip =
    useStore(isLineSettling[isServerHosted(chat.agent) ? 'server' : 'box']) && reach === 'unreachable';
  const isHeld = useStoreSelector(transcriptHold.snapshots, ({ agentId }) => agentId === chat.agent.id);
  const { hasFailed, hasRows, isThreadFarBack } = useStoreSelector(
    transcript.snapshotsFor(chat.agent.id, chat),
    ({ read, entries, loadState }) => ({
      hasFailed: read.status === 'failed',
      hasRows: entries.length > 0,
      isThreadFarBack: read.status === 'loading' && loadState === 'ready',
    }),
  );
  const trouble = isBlip ? null : dockTroubleOf(reach, hasFailed);
  const isLookingBack = isSearching || isThreadFarBack;
  const progress = isHeld && reach === 'reachable' ? text.catchingUp : isLookingBack && text.searching;
  // Without rows, the message in the middle of the chat tells of the failure.
  if ((hasFailed && !hasRows) || (!trouble && !progress)) return null;
  return (
    <Lasting>
      {trouble ? (
        <KitNotice
          icon={trouble.icon}
          title={say(trouble.title)}
          body={trouble.detail && say(trouble.detail, { name: chat.name })}
          actions={
            trouble.retryLabel && (
              <KitBannerButton kind="secondary" onClick={retry}>
                {say(trouble.retryLabel)}
              </KitBannerButton>
            )
          }
        />
      ) : (
        progress && <KitNotice sentiment="progress" title={say(progress)} />
      )}
    </Lasting>
  );
}

/** Draws nothing until `BLIP_MS` has passed: even an empty element would take its gap, and move the chat. */
function Lasting({ children }: { children: ReactNode }) {
  const [dueMs] = useState(() => realClock.monotonicNow() + BLIP_MS);
  if (useSteadyDeadline(dueMs)) return null;
  return <div className="tamb-connection-notice">{children}</div>;
}
