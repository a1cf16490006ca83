import { shownValue } from '../../../foundation/resources/readState.ts';
import { useClient } from '../../client/useClient.tsx';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { ConnectorIcon } from '../card/ConnectorIcon.tsx';

interface PluginIconProps {
  pluginId: string;
  name: string;
  /** In pixels. */
  size: number;
}

/** A plugin's icon from the catalogue, or else the first letter of its name. */
export function PluginIcon({ pluginId, name, size }: PluginIconProps) {
  const iconUrl = useStoreSelector(
    useClient().mcp.catalogSnapshots,
    (state) => shownValue(state)?.plugins.find(({ id }) => id === pluginId)?.iconUrl,
  );
  return <ConnectorIcon name={name} iconUrl={iconUrl} size={size} />;
}
