import { useEffect, useId } from 'react';
import type { ListenerIntegrations } from '../../../contracts/coordinator/methods/channels.ts';
import { CODE_HOSTS, type CodeHost, codeHostName } from '../../../foundation/model/connectors/codeHosts.ts';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { useClient } from '../../client/useClient.tsx';
import { KitSurface } from '../../platform/app-kit/surface/KitSurface.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { reportOutcome } from '../../platform/errorReports.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { ConnectorRowsContext } from '../card/ConnectorCard.tsx';
import { ConnectCard } from './ConnectCard.tsx';
import './listeners.css';
import { text } from './messages.ts';
import type { AwaitedPlatform } from './useAwaitedPlatform.ts';

interface SourceControlConnectCardProps {
  /** Null: the user says where the code is. */
  provider: CodeHost | null;
  reason: string | null;
  repo: string | null;
  isReadOnly: boolean;
  keptWait: AwaitedPlatform | undefined;
}

type Integration = ListenerIntegrations['integrations'][number];

/** Whether a code host lets Bots see `repo`, or any repository if that is null. */
const isRepoGranted = ({ isConnected, repositories }: Integration, repo: string | null): boolean =>
  isConnected && (repo === null || !repositories || repositories.some((one) => isSameName(one, repo)));

const isSameName = (one: string, other: string) => one.toLowerCase() === other.toLowerCase();

/** The user's account where the code is kept. */
export function SourceControlConnectCard({
  provider,
  reason,
  repo,
  isReadOnly,
  keptWait,
}: SourceControlConnectCardProps) {
  const say = useTranslate();
  const titleId = useId();
  const { listenerIntegrations } = useClient();
  useEffect(() => reportOutcome('scm-connect', listenerIntegrations.load()), [listenerIntegrations]);
  const state = useStore(listenerIntegrations.snapshots);
  const view = shownValue(state);
  const integrationOf = (host: CodeHost) => view?.integrations.find(({ platform }) => platform === host);
  const isStatusKnown = view !== undefined || state.status === 'failed';
  const wish = reason ?? (repo === null ? say(text.wantsCode) : say(text.wantsRepo, { repo }));
  const cardOf = (host: CodeHost, itsWish?: string) => (
    <HostCard
      {...{ host, repo, isReadOnly, keptWait, isStatusKnown }}
      key={host}
      wish={itsWish}
      integration={integrationOf(host)}
    />
  );
  const isGranted = (host: CodeHost) => {
    const integration = integrationOf(host);
    return integration !== undefined && isRepoGranted(integration, repo);
  };
  const only = provider ?? CODE_HOSTS.find(isGranted);
  if (only) return cardOf(only, wish);
  return (
    <ConnectorRowsContext value={true}>
      <KitSurface surface="elevated" aria-labelledby={titleId}>
        <header className="tamb-code-hosts__head">
          <KitText as="h3" id={titleId} level="heading3">
            {say(text.codeTitle)}
          </KitText>
          <KitText as="p" color="secondary">
            {wish}
          </KitText>
        </header>
        {CODE_HOSTS.map((host) => cardOf(host))}
      </KitSurface>
    </ConnectorRowsContext>
  );
}

interface HostCardProps extends Pick<SourceControlConnectCardProps, 'repo' | 'isReadOnly' | 'keptWait'> {
  host: CodeHost;
  /** Undefined where several hosts share one wish. */
  wish: string | undefined;
  integration: Integration | undefined;
  isStatusKnown: boolean;
}

function HostCard({ host, integration, wish, repo, isStatusKnown, isReadOnly, keptWait }: HostCardProps) {
  const say = useTranslate();
  const isGranted = integration !== undefined && isRepoGranted(integration, repo);
  const missing = integration?.isConnected && !isGranted ? repo : null;
  return (
    <ConnectCard
      platform={host}
      displayName={codeHostName(host)}
      iconId={host.replaceAll('-', '')}
      subtitle={missing === null ? wish : say(text.connectedWithoutRepo, { repo: missing })}
      isConnected={isGranted}
      connectLabel={missing === null ? undefined : say(text.shareRepo, { repo: missing })}
      isAgain={missing !== null}
      isChoice={wish === undefined}
      {...{ isStatusKnown, isReadOnly, keptWait }}
    />
  );
}
