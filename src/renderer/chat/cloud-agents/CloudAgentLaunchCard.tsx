import { type ReactNode, use, useCallback, useMemo } from 'react';
import type { CloudAgentInfo } from '../../../contracts/coordinator/cloudAgents.ts';
import { useOpenCloudAgent } from '../../client/cloud-agents/openCloudAgent.ts';
import { useStopCloudAgent } from '../../client/cloud-agents/useStopCloudAgent.ts';
import { usePullRequestOpener } from '../../client/links/pullRequestOpener.ts';
import { useStoreRead } from '../../client/reads/useStoreRead.ts';
import { useClient } from '../../client/useClient.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { CloudAgentArtifactRows } from './CloudAgentArtifactRows.tsx';
import type { CardKit } from './CloudAgentCardGate.tsx';
import { CloudAgentRunRow } from './CloudAgentRunRow.tsx';
import { text } from './messages.ts';
import { PresetRunInfosContext } from './presetRunInfos.ts';
import { ProjectLabel } from './ProjectLabel.tsx';

export interface CloudAgentLaunchCardProps {
  kit: CardKit;
  bcId: string;
  /** Shows only a row, from which the run can be stopped. Otherwise the run's artifacts are shown too. */
  isCompact: boolean;
  launchTitle: string;
  launchedAtMs: number | null;
  /** `row`: it stands in a card with others. */
  frame?: 'bubble' | 'row';
}

/** Stands in for a run until it can be read again. */
const unreadRun = (bcId: string, name: string): CloudAgentInfo => ({
  bcId,
  name,
  status: 'unknown',
  prompt: '',
  branchName: '',
  prUrl: '',
  prState: 'none',
  prStateSource: { kind: 'stored' },
  prNumber: null,
  mergeableState: 'unknown',
  lastActivityAtMs: null,
  filesChanged: 0,
  linesAdded: 0,
  linesRemoved: 0,
  files: { kind: 'skipped' },
  artifacts: { kind: 'skipped' },
});

const runRead = { name: 'cloud-agent-info', copy: text.unreadable };

/** One coding run, as it stands now. */
export function CloudAgentLaunchCard(props: CloudAgentLaunchCardProps) {
  const preset = use(PresetRunInfosContext)?.get(props.bcId);
  const card = preset ? (
    <CardBody {...props} {...preset} onOpen={() => {}} onOpenPr={() => {}} stopPhase="idle" />
  ) : (
    <LiveCard {...props} />
  );
  return props.frame === 'row' ? card : <props.kit.CloudAgentLoneCard>{card}</props.kit.CloudAgentLoneCard>;
}

function LiveCard(props: CloudAgentLaunchCardProps): ReactNode {
  const { bcId, isCompact, frame, launchTitle } = props;
  const { cloudAgents } = useClient();
  const openRun = useOpenCloudAgent();
  const openPullRequest = usePullRequestOpener();
  const { phase, stop } = useStopCloudAgent(bcId);
  const cell = useMemo(() => cloudAgents.watchInfo(bcId), [cloudAgents, bcId]);
  const retry = useCallback(() => cloudAgents.refreshInfo(bcId), [cloudAgents, bcId]);
  const unread = useMemo(() => unreadRun(bcId, launchTitle), [bcId, launchTitle]);
  const read = useStoreRead(runRead, cell, retry).staleAs(unread);
  const body = (info: CloudAgentInfo | null, isPending: boolean) => (
    <CardBody
      {...props}
      info={info}
      isPending={isPending}
      stopPhase={phase}
      onStop={stop}
      onOpen={(target) => openRun(bcId, target)}
      onOpenPr={openPullRequest}
    />
  );
  const show = isCompact && frame === 'row' ? read.row : read.panel;
  return show({
    value: (info) => body(info, false),
    loading: body(null, true),
    empty: body(null, false),
    unavailable: body(unread, false),
  });
}

type BodyProps = CloudAgentLaunchCardProps &
  Pick<
    Parameters<typeof CloudAgentRunRow>[0],
    'info' | 'isPending' | 'stopPhase' | 'onStop' | 'onOpen' | 'onOpenPr'
  >;

function CardBody({ isCompact, onStop, ...row }: BodyProps) {
  const say = useTranslate();
  const { cloudAgentOpenTarget } = useClient();
  const openTarget = useStore(cloudAgentOpenTarget.snapshots);
  const { artifacts, project } = row.info ?? {};
  const workers = project?.workers.kind === 'counted' ? project.workers.active : 0;
  return (
    <CloudAgentRunRow
      {...row}
      openTarget={openTarget}
      onOpenTargetChange={cloudAgentOpenTarget.setOpenTarget}
      onStop={isCompact ? onStop : undefined}
    >
      {!isCompact && project && (
        <p className="tamb-agent-project">
          <ProjectLabel />
          {workers > 0 && ` · ${say(text.workers, { count: workers })}`}
        </p>
      )}
      {!isCompact && artifacts?.kind === 'listed' && artifacts.files.length > 0 && (
        <div className="tamb-agent-artifacts">
          <CloudAgentArtifactRows artifacts={artifacts.files} />
        </div>
      )}
    </CloudAgentRunRow>
  );
}
