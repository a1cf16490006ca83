import { useEffect } from 'react';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { useClient } from '../../client/useClient.tsx';
import { reportOutcome } from '../../platform/errorReports.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { ConnectCard, type ConnectCardProps } from './ConnectCard.tsx';
import { platformManifestOf } from './platformManifests.ts';

type ListenerPlatformCardProps = Pick<ConnectCardProps, 'platform' | 'subtitle' | 'isReadOnly' | 'keptWait'>;

/** A platform that the user's routines could listen on. */
export function ListenerPlatformCard(props: ListenerPlatformCardProps) {
  const manifest = platformManifestOf(props.platform);
  const { listenerIntegrations } = useClient();
  useEffect(() => reportOutcome('listener-connect', listenerIntegrations.load()), [listenerIntegrations]);
  const state = useStore(listenerIntegrations.snapshots);
  if (!manifest) return null;

  const view = shownValue(state);
  const isConnected =
    view?.integrations.some((one) => one.platform === props.platform && one.isConnected) === true;
  const card = { ...props, ...manifest, isStatusKnown: view !== undefined || state.status === 'failed' };
  return props.platform === 'slack' && view ? (
    <SlackCard {...card} isConnected={isConnected} />
  ) : (
    <ConnectCard {...card} isConnected={isConnected} />
  );
}

/** The user's own link to Slack counts too, and may be known sooner. */
function SlackCard({ isConnected, ...card }: ConnectCardProps) {
  const { slackLink } = useClient().listenerIntegrations;
  useEffect(() => reportOutcome('listener-connect', slackLink.load()), [slackLink]);
  const isLinked = shownValue(useStore(slackLink.snapshots)) === true;
  return <ConnectCard {...card} isConnected={isConnected || isLinked} />;
}
