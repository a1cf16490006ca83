import { isKnownPluginId } from '../../foundation/model/connectors/connectorSlugs.ts';
import { hashTelemetryId } from '../client/telemetry/telemetryId.ts';
import { knownConnectorIcon } from '../platform/brand-icons/knownConnectorIcon.ts';

/** A connector as reports tell of it: what the user has named or runs by themselves stays unnamed. */
export function reportedConnectorOf({ name, serverId }: { name: string; serverId: string | undefined }) {
  const slug = knownConnectorIcon(name)?.iconId;
  return {
    serverName: isKnownPluginId(slug) ? slug : 'other',
    ...(serverId && { serverId: hashTelemetryId(serverId) }),
  };
}
