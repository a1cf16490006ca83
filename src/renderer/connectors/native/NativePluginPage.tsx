import { ConnectorIcon } from '../card/ConnectorIcon.tsx';
import type { CatalogEntry } from '../catalog/catalogEntry.ts';
import { PluginFacts } from '../plugin-detail/PluginFacts.tsx';
import { DetailHero } from '../plugin-detail/frame.tsx';
import { EmailInboxSection } from './email-inbox/EmailInboxSection.tsx';
import './native.css';
import { OnePasswordSection } from './one-password/OnePasswordSection.tsx';

interface NativePluginPageProps {
  entry: CatalogEntry;
  intent?: 'connect' | undefined;
}

/** The page of a connector that comes with the app: there is nothing to install, only to connect. */
export const NativePluginPage = ({ entry, intent }: NativePluginPageProps) => (
  <article className="tamb-plugins-detail">
    <DetailHero
      icon={<ConnectorIcon name={entry.displayName} iconId={entry.iconId} size={64} />}
      title={entry.displayName}
      description={entry.description}
    />
    <div className="tamb-plugins-detail__columns">
      <div>
        {entry.native === 'email' ? (
          <EmailInboxSection startChoosing={intent === 'connect'} />
        ) : (
          <OnePasswordSection autoFocus={intent === 'connect'} />
        )}
      </div>
      <PluginFacts entry={entry} pluginServers={[]} installedServer={undefined} />
    </div>
  </article>
);
