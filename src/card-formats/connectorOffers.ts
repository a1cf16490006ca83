import { isUnknownRecord } from '../foundation/validate/records.ts';
import type { SendMessagePayload } from './transcriptEntry.ts';

interface NamedConnector {
  /** Its name in the marketplace, or a server's own name. */
  connector: string;
  serverId: string;
}

/** A connector that a Bot needs, or would like to have. */
export interface ConnectorOffer extends Pick<NamedConnector, 'connector'> {
  serverId?: string;
  /** What the Bot wants it for. */
  reason?: string;
  /** The one that the Bot would take, if several would do. */
  preferred?: NamedConnector;
}

const MOST_OFFERS = 8;
const LONGEST_NAME = 200;
const LONGEST_REASON = 500;

const shortText = (value: unknown, longest: number): string | undefined =>
  typeof value === 'string' && value.trim() !== '' && value.length <= longest ? value.trim() : undefined;

function readNamed(value: unknown) {
  const { connector, serverId } = isUnknownRecord(value) ? value : {};
  return { connector: shortText(connector, LONGEST_NAME), serverId: shortText(serverId, LONGEST_NAME) };
}

function readOffer(value: unknown): ConnectorOffer[] {
  const { connector, serverId } = readNamed(value);
  if (!connector || !isUnknownRecord(value)) return [];
  const reason = shortText(value.reason, LONGEST_REASON);
  const preferred = readNamed(value.preferred);
  return [
    {
      connector,
      ...(serverId && { serverId }),
      ...(reason && { reason }),
      ...(preferred.connector &&
        preferred.serverId && {
          preferred: { connector: preferred.connector, serverId: preferred.serverId },
        }),
    },
  ];
}

/** The offers of a message of type `connector` or `connectors`. */
export function connectorOffersOf(message: SendMessagePayload): ConnectorOffer[] {
  if (message.type === 'connector') return readOffer(message);
  const { connectors } = message as Readonly<Record<string, unknown>>;
  return Array.isArray(connectors) ? connectors.slice(0, MOST_OFFERS).flatMap(readOffer) : [];
}
