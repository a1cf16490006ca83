import { useEffect } from 'react';
import type { TeamBotPlace } from '../../../../client/shellActions.ts';
import { useClient } from '../../../../client/useClient.tsx';
import type { EntrypointViewProps } from '../../../../platform/navigation/catalog/entrypoint.ts';
import { useNavigation } from '../../../../platform/navigation/views/NavigationProvider.tsx';
import { useStoreSelector } from '../../../../platform/stores/useStoreSelector.ts';
import { teamBotPanels } from '../../../panels.ts';

export default function TeamBotView({ link }: EntrypointViewProps<TeamBotPlace>) {
  const { params } = link;
  const navigation = useNavigation();
  const isGone = useStoreSelector(
    useClient().roster.snapshots,
    ({ agentsById, hasCompleteRoster, hasCompleteTemporalRoster, hasSettledSources }) =>
      hasCompleteRoster &&
      hasCompleteTemporalRoster &&
      hasSettledSources &&
      !agentsById.has(params?.agentId ?? ''),
  );
  useEffect(() => {
    if (isGone) navigation.forget(link);
  }, [isGone, navigation, link]);
  const Panel = params && teamBotPanels[params.panel];
  if (!Panel) return null;
  const { agentId, pluginId, secretName, opens } = params;
  // A dialog says that it has closed once it is off the screen. By then the user may be opening something else.
  return (
    <Panel
      key={agentId}
      {...{ agentId, pluginId, secretName, opens }}
      onClose={() => navigation.leave(link)}
    />
  );
}
