import type { NativePluginId } from '../../../foundation/model/connectors/nativePlugins.ts';
import { EmailInboxCard } from './email-inbox/EmailInboxCard.tsx';
import { OnePasswordCard } from './one-password/OnePasswordCard.tsx';

interface NativeConnectorCardProps {
  native: NativePluginId;
  /** What the Bot wants it for. */
  reason?: string | undefined;
  isReadOnly: boolean;
  offersDisconnect?: boolean;
}

/** The card of a connector that comes with the app and isn't a server. */
export const NativeConnectorCard = ({ native, offersDisconnect, ...card }: NativeConnectorCardProps) =>
  native === 'email' ? (
    <EmailInboxCard {...card} />
  ) : (
    <OnePasswordCard {...card} offersDisconnect={offersDisconnect} />
  );
