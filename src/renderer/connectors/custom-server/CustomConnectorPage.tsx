import { useState } from 'react';
import { isCommandServer } from '../../../foundation/mcp/mcpConfig.ts';
import { useToastOnceClosed } from '../../client/notices/useToastOnceClosed.ts';
import { useClient } from '../../client/useClient.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { DetailHero } from '../plugin-detail/frame.tsx';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { CustomConnectorForm } from './CustomConnectorForm.tsx';
import { text } from './messages.ts';

export interface CustomConnectorPageProps {
  /** Names that a new server can't take. */
  existingServerNames: readonly string[];
  onCreated(name: string): void;
  onDone(): void;
  /** Where the form's buttons go. `null`: it is still being mounted; left out: the page has a bar of its own. */
  pinnedActionsHost?: HTMLElement | null;
}

/** Adds a server of the user's own. */
export function CustomConnectorPage({ pinnedActionsHost, ...form }: CustomConnectorPageProps) {
  const say = useTranslate();
  const { mcp, reports } = useClient();
  const toastOnceClosed = useToastOnceClosed();
  const [ownBar, setOwnBar] = useState<HTMLElement | null>(null);
  return (
    <div className="tamb-plugins-detail" data-form>
      <DetailHero
        icon={
          <span className="tamb-plugins-detail__tile">
            <Icon name="plug" size="lg" />
          </span>
        }
        title={say(text.title)}
        description={say(text.subtitle)}
      />
      <CustomConnectorForm
        {...form}
        chrome="catalog"
        place="custom-server"
        kind="create"
        pinnedActionsHost={pinnedActionsHost === undefined ? ownBar : pinnedActionsHost}
        addServer={async ({ name, config }) => {
          const report = (stage: 'saved' | 'failed') =>
            reports.reportCustomConnector({
              stage,
              entrypoint: 'marketplace',
              connector: isCommandServer(config) ? 'custom_stdio' : 'custom_http',
            });
          try {
            await mcp.addServer({ name, configJson: JSON.stringify(config) });
            report('saved');
          } catch (error) {
            report('failed');
            toastOnceClosed(say(text.addFailed), name);
            throw error;
          }
        }}
      />
      {pinnedActionsHost === undefined && <div ref={setOwnBar} />}
    </div>
  );
}
