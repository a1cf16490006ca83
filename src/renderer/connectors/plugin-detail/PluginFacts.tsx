import type { ReactNode } from 'react';
import { useClient } from '../../client/useClient.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { DetailSection } from './frame.tsx';
import { text } from './messages.ts';
import type { PluginDetailViewProps } from './pluginDetailProps.ts';

interface Fact {
  name: string;
  value: ReactNode;
}

const DetailsList = ({ title, facts }: { title: string; facts: readonly Fact[] }) =>
  facts.length > 0 && (
    <aside className="tamb-plugins-detail__facts">
      <DetailSection title={title}>
        <dl>
          {facts.map(({ name, value }) => (
            <div key={name}>
              <dt>{name}</dt>
              <dd dir="auto">{value}</dd>
            </div>
          ))}
        </dl>
      </DetailSection>
    </aside>
  );

type PluginFactsProps = Pick<
  PluginDetailViewProps,
  'entry' | 'teammateCount' | 'isPublishedByViewer' | 'pluginServers' | 'installedServer'
>;

/** What helps to decide whether to trust a plugin. */
export function PluginFacts({
  entry,
  teammateCount,
  isPublishedByViewer,
  pluginServers,
  installedServer,
}: PluginFactsProps) {
  const say = useTranslate();
  const { desktop } = useClient();
  const { publisher, websiteUrl, connectors } = entry;
  const publisherName = isPublishedByViewer ? say(text.publishedByYou) : publisher?.displayName;
  const website = websiteUrl ? URL.parse(websiteUrl) : null;
  // A server of the user's own came with no plugin.
  const servers = pluginServers.length > 0 || !installedServer ? pluginServers : [installedServer];
  const isCommand =
    servers.some(({ transport }) => transport === 'stdio') || connectors.some(({ command }) => command);
  const hasServers = servers.length > 0 || connectors.length > 0;
  const toolCount = Math.max(0, ...servers.map((row) => row.toolCount + (row.disabledToolCount ?? 0)));
  return (
    <DetailsList
      title={say(text.details)}
      facts={[
        ...(publisherName ? [{ name: say(text.madeBy), value: publisherName }] : []),
        ...(teammateCount
          ? [{ name: say(text.inYourTeam), value: say(text.teammates, { count: teammateCount }) }]
          : []),
        ...(hasServers
          ? [{ name: say(text.runs), value: say(isCommand ? text.runsOnComputer : text.runsOnWeb) }]
          : []),
        ...(toolCount > 0 ? [{ name: say(text.tools), value: toolCount }] : []),
        ...(website?.protocol === 'https:'
          ? [
              {
                name: say(text.website),
                value: (
                  <button
                    type="button"
                    className="tamb-plugins-detail__link"
                    onClick={() => void desktop.openExternal({ url: website.href })}
                  >
                    {website.host}
                  </button>
                ),
              },
            ]
          : []),
      ]}
    />
  );
}
