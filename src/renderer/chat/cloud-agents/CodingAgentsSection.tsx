import { useId, useState } from 'react';
import {
  parseCodebasePullUrl,
  parseGithubPullUrl,
} from '../../../foundation/model/links/pullRequestLinks.ts';
import { useThreadsTray } from '../../client/activity/useThreadsTray.ts';
import { type CodingAgentRow, useCodingAgentRows } from '../../client/cloud-agents/codingAgentRows.ts';
import { useOpenCloudAgent } from '../../client/cloud-agents/openCloudAgent.ts';
import type { CloudAgentOpenTarget } from '../../client/cloud-agents/openTarget.ts';
import { useCloudAgentInfos } from '../../client/cloud-agents/useCloudAgentInfos.ts';
import { usePullRequestOpener } from '../../client/links/pullRequestOpener.ts';
import { pullRequestLabel } from '../../client/rich-text/referenceNodes.ts';
import type { AgentRow } from '../../client/roster/agentRow.ts';
import { useCodingExpanded } from '../../client/ui-state/useUiState.ts';
import { useClient } from '../../client/useClient.tsx';
import { InfoPaneRow } from '../../platform/app-kit/info-pane/InfoPaneRow.tsx';
import {
  InfoPaneCardList,
  InfoPaneSection,
  InfoPaneShowMoreButton,
} from '../../platform/app-kit/info-pane/sections.tsx';
import { formatRelativeTime } from '../../platform/messages/relativeTime.ts';
import { useTexts, useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStore, useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { useNowMs } from '../../platform/timing/useNowMs.ts';
import { IconButton } from '../../platform/ui-kit/buttons/IconButton.tsx';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { useMainSessionId } from '../../client/selection/useViewedSessionId.ts';
import { CloudAgentOpenMenu } from './CloudAgentOpenMenu.tsx';
import { cloudAgentRunIdsOf, launchIn } from './launches.ts';
import { text } from './messages.ts';
import { type PullRequestCandidate, pullRequestCandidatesOf } from './pullRequestCandidates.ts';
import { runDisplayOf } from './runDisplay.ts';
import { ThreadLead } from './ThreadLead.tsx';

/** This many pull requests show until the list is unfolded. */
const FEW = 3;

const trayFactsOf = ({ bcId: id, isWorking, state, lastActivityAtMs }: CodingAgentRow) => ({
  id,
  isWorking,
  isFinished: state === 'finished' || state === 'merged' || state === 'failed',
  lastMessageAtMs: lastActivityAtMs ?? 0,
});

/** The coding runs of a Bot's conversation, and the pull requests that it is about. Without any, there is no section. */
export function CodingAgentsSection({ agent }: { agent: AgentRow }) {
  const say = useTranslate();
  const prsHeadingId = useId();
  const { transcript } = useClient();
  const chat = transcript.snapshotsFor(agent.id, { sessionId: useMainSessionId(agent.id) });
  const { launches, runIds } = useStoreSelector(chat, ({ entries }) => {
    const byId = new Map(entries.flatMap((entry) => launchIn(entry) ?? []).map((one) => [one.bcId, one]));
    return { launches: [...byId.values()].reverse(), runIds: cloudAgentRunIdsOf(entries, false) };
  });
  const { rows, isPainted } = useCodingAgentRows(agent.id, launches, say(text.unnamedRun));
  const { infos, isSettled } = useCloudAgentInfos(runIds);
  const pullRequests = useStoreSelector(chat, ({ entries }) => pullRequestCandidatesOf(entries, infos));
  const [showsAllPullRequests, setShowsAllPullRequests] = useState(false);
  return (
    <>
      {isPainted && <RunsTray agentId={agent.id} rows={rows} areKnown={isSettled} />}
      {pullRequests.length > 0 && (
        <InfoPaneSection heading={say(text.pullRequests)} headingId={prsHeadingId}>
          <InfoPaneCardList labelledBy={prsHeadingId}>
            {(showsAllPullRequests ? pullRequests : pullRequests.slice(0, FEW)).map((pullRequest) => (
              <PullRequestRow key={pullRequest.url ?? pullRequest.prNumber} pullRequest={pullRequest} />
            ))}
          </InfoPaneCardList>
          {pullRequests.length > FEW && (
            <InfoPaneShowMoreButton
              isExpanded={showsAllPullRequests}
              onClick={() => setShowsAllPullRequests(!showsAllPullRequests)}
            >
              {showsAllPullRequests ? say(text.showFewer) : say(text.showAll, { count: pullRequests.length })}
            </InfoPaneShowMoreButton>
          )}
        </InfoPaneSection>
      )}
    </>
  );
}

interface RunsTrayProps {
  agentId: string;
  rows: readonly CodingAgentRow[];
  /** Whether the runs themselves have been read: the conversation doesn't say when they last did something. */
  areKnown: boolean;
}

/** The runs that matter now, then on request those of the last days. */
function RunsTray({ agentId, rows, areKnown }: RunsTrayProps) {
  const say = useTranslate();
  const headingId = useId();
  const [isHeld, setIsHeld] = useState(false);
  const { isExpanded, setExpanded } = useCodingExpanded(agentId);
  const { active, overflow } = useThreadsTray(agentId, rows, trayFactsOf, isHeld, areKnown);
  const count = active.length + overflow.length;
  if (count === 0) return null;
  return (
    <InfoPaneSection heading={say(text.codingAgents)} headingId={headingId}>
      <div onPointerEnter={() => setIsHeld(true)} onPointerLeave={() => setIsHeld(false)}>
        <InfoPaneCardList labelledBy={headingId}>
          {(isExpanded ? [...active, ...overflow] : active).map((row) => (
            <RunRow key={row.bcId} agentId={agentId} row={row} />
          ))}
        </InfoPaneCardList>
        {overflow.length > 0 && (
          <InfoPaneShowMoreButton isExpanded={isExpanded} onClick={() => setExpanded(!isExpanded)}>
            {isExpanded ? say(text.showFewer) : say(text.showAll, { count })}
          </InfoPaneShowMoreButton>
        )}
      </div>
    </InfoPaneSection>
  );
}

function RunRow({ agentId, row }: { agentId: string; row: CodingAgentRow }) {
  const texts = useTexts();
  const { say } = texts;
  const nowMs = useNowMs();
  const { agentTasks, cloudAgentOpenTarget } = useClient();
  const openTarget = useStore(cloudAgentOpenTarget.snapshots);
  const openCloudAgent = useOpenCloudAgent();
  const { bcId, name, isWorking, info, lastActivityAtMs } = row;
  const age = lastActivityAtMs === null ? '' : formatRelativeTime(texts, lastActivityAtMs, { nowMs });
  const state = say(runDisplayOf(info ?? null).label);
  const open = (target?: CloudAgentOpenTarget) => {
    agentTasks.noteThreadOpened({ agentId, taskId: bcId });
    openCloudAgent(bcId, target);
  };
  return (
    <InfoPaneRow
      lead={<ThreadLead cloudAgentBcId={bcId} isWorking={isWorking} name={name} />}
      title={name}
      meta={age ? `${state} · ${age}` : state}
      end="external"
      onOpen={() => open()}
      trailing={
        <CloudAgentOpenMenu openTarget={openTarget} onOpen={() => open(openTarget)}>
          <IconButton icon="dots-3-horizontal" variant="ghost" size="sm" aria-label={say(text.actions)} />
        </CloudAgentOpenMenu>
      }
    />
  );
}

function PullRequestRow({ pullRequest }: { pullRequest: PullRequestCandidate }) {
  const openPullRequest = usePullRequestOpener();
  const { prNumber, title, url, state } = pullRequest;
  const known = parseCodebasePullUrl(url) ?? parseGithubPullUrl(url ?? '');
  return (
    <InfoPaneRow
      lead={<Icon name={state === 'merged' ? 'git-merge' : 'git-pull-request'} aria-hidden />}
      title={pullRequestLabel(prNumber, title)}
      meta={known && `${known.owner}/${known.repo}`}
      {...(url && { end: 'external' as const, onOpen: () => openPullRequest(url) })}
    />
  );
}
