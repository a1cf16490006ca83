import type { TeamBotPlace } from '../../../../client/shellActions.ts';
import type { EntrypointViewProps } from '../../../../platform/navigation/catalog/entrypoint.ts';
import { useNavigation } from '../../../../platform/navigation/views/NavigationProvider.tsx';
import { teamBotPanels } from '../../../panels.ts';

export default function TeamBotView({ link: { params } }: EntrypointViewProps<TeamBotPlace>) {
  const navigation = useNavigation();
  const Panel = params && teamBotPanels[params.panel];
  if (!Panel) return null;
  const { agentId, pluginId } = params;
  return <Panel key={agentId} {...{ agentId, pluginId }} onClose={() => navigation.pop('overlay')} />;
}
