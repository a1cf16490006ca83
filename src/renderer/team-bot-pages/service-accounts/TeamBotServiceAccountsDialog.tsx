import { useState } from 'react';
import {
  credentialActionLooks,
  credentialActionsOf,
  credentialLineOf,
} from '../../bots/manage/connectors/credentialActions.ts';
import { useCredentialActions } from '../../bots/manage/connectors/useCredentialActions.ts';
import { useServiceAccountsShown } from '../../bots/manage/connectors/useServiceAccountsShown.ts';
import { useShowToast } from '../../client/notices/Toasts.tsx';
import { shownValueOf } from '../../client/reads/readView.tsx';
import { useStalledReadRetry } from '../../client/reads/useStalledReadRetry.ts';
import type { AgentRow } from '../../client/roster/agentRow.ts';
import { useTeamBotAccess } from '../../client/sharing/useTeamBotAccess.ts';
import { useCatalogWithServers } from '../../connectors/catalog/useCatalog.ts';
import { PluginTile } from '../../connectors/custom-server/teamBotParts.tsx';
import { useOrvoBotAgentServers } from '../../connectors/useConnectors.ts';
import { InfoPaneRow } from '../../platform/app-kit/info-pane/InfoPaneRow.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTexts, useTranslate } from '../../platform/messages/useTranslate.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { CatalogWait } from '../plugins/CatalogWait.tsx';
import { SetupBody, SetupDialog, SetupHeader } from '../setup/dialogShell.tsx';
import { PluginValuesForm } from '../setup/PluginValuesForm.tsx';
import { SetupSection } from '../setup/SetupSection.tsx';
import { text } from './messages.ts';
import './serviceAccounts.css';
import { type AccountTile, serviceAccountTilesOf, worksForAll } from './tiles.ts';

interface DialogProps {
  agent: AgentRow;
  /** Begins with the form for this plugin. */
  pluginId?: string | undefined;
  onClose(): void;
}

/** The accounts that a team Bot works with for everybody. */
export function TeamBotServiceAccountsDialog(props: DialogProps) {
  return useServiceAccountsShown(true) ? <AccountsDialog {...props} /> : null;
}

function AccountsDialog({ agent, pluginId, onClose }: DialogProps) {
  const say = useTranslate();
  const { listing } = useTeamBotAccess(agent.id).pluginsAccess;
  const read = useStalledReadRetry(listing);
  const catalog = useCatalogWithServers()?.catalog ?? [];
  const [opened, setOpened] = useState(pluginId === undefined ? null : { pluginId, isForm: true });
  const credentials = useCredentialActions(agent, (plugin) =>
    setOpened({ pluginId: plugin.pluginId, isForm: true }),
  );
  const known = shownValueOf(listing);
  const tile =
    opened &&
    known &&
    serviceAccountTilesOf(known, catalog).find(({ plugin }) => plugin.pluginId === opened.pluginId);
  const names = { botName: agent.name };
  return (
    <SetupDialog label={say(text.title)} onClose={onClose}>
      {opened && tile ? (
        <AccountPane
          key={`${opened.pluginId} ${opened.isForm}`}
          {...{ agent, tile, credentials }}
          isForm={opened.isForm}
          onForm={(isForm) => setOpened({ ...opened, isForm })}
          onBack={() => setOpened(null)}
        />
      ) : (
        <>
          <SetupHeader title={say(text.title)} description={say(text.lead, names)} />
          <SetupBody>
            {read.panel({
              value: (value) => (
                <SetupSection
                  label={say(text.title)}
                  emptyLabel={say(text.none, names)}
                  rows={serviceAccountTilesOf(value, catalog).map((one) => (
                    <TileRow
                      key={one.plugin.pluginId}
                      tile={one}
                      onOpen={() => setOpened({ pluginId: one.plugin.pluginId, isForm: false })}
                    />
                  ))}
                />
              ),
            })}
          </SetupBody>
        </>
      )}
    </SetupDialog>
  );
}

const titleOf = ({ plugin: { displayName, name } }: AccountTile) => displayName.trim() || name;
const needsCare = ({ plugin }: AccountTile) => {
  const lent = plugin.credential?.delegated;
  return lent != null && lent.state !== 'active';
};

function TileRow({ tile, onOpen }: { tile: AccountTile; onOpen(): void }) {
  const texts = useTexts();
  const { plugin, entry } = tile;
  return (
    <InfoPaneRow
      lead={<PluginTile name={titleOf(tile)} iconUrl={plugin.logoUrl ?? entry?.iconUrl} />}
      title={titleOf(tile)}
      meta={credentialLineOf(texts, plugin)}
      accessory={needsCare(tile) && <span className="tamb-account-dot" aria-hidden />}
      end="chevron"
      paneKey={`account:${plugin.pluginId}`}
      onOpen={onOpen}
    />
  );
}

interface AccountPaneProps {
  agent: AgentRow;
  tile: AccountTile;
  credentials: ReturnType<typeof useCredentialActions>;
  isForm: boolean;
  onForm(isForm: boolean): void;
  onBack(): void;
}

function AccountPane(props: AccountPaneProps) {
  const { agent, tile, credentials, isForm, onForm, onBack } = props;
  const texts = useTexts();
  const { say } = texts;
  const { plugin } = tile;
  const { credential } = plugin;
  const name = titleOf(tile);
  const addresses = shownValueOf(useOrvoBotAgentServers(agent.id))?.servers.flatMap((server) =>
    server.pluginId === plugin.pluginId && server.url ? [server.url] : [],
  );
  if (isForm) return <ServiceAccountForm {...{ agent, tile }} onDone={() => onForm(false)} />;

  const { running, run, canOpenPluginPage } = credentials;
  const mayConnect =
    credential?.source !== 'delegated' &&
    (credential?.source === 'service_account' ||
      credential?.allowedActions.includes('connect_service_account'));
  const canManage = credential !== undefined && credential.allowedActions.length > 0;
  return (
    <>
      <SetupHeader title={name} description={credentialLineOf(texts, plugin)} back={{ onBack }} />
      <SetupBody>
        {addresses && addresses.length > 0 && (
          <dl className="tamb-account-server">
            <KitText as="dt" level="label" color="secondary">
              {say(text.server)}
            </KitText>
            {addresses.map((url) => (
              <dd key={url}>
                <bdi>{url}</bdi>
              </dd>
            ))}
            {worksForAll(plugin) && (
              <KitText as="dd" level="label" color="tertiary">
                {say(text.footnote, { botName: agent.name })}
              </KitText>
            )}
          </dl>
        )}
        {running?.cancel && (
          <div className="tamb-account-actions">
            <KitText level="body2">{say(text.waiting, { name })}</KitText>
            <Button onClick={running.cancel}>{say(text.cancel)}</Button>
          </div>
        )}
        {canManage && (
          <div className="tamb-account-actions">
            {mayConnect && (
              <Button leadingIcon="key" disabled={running !== null} onClick={() => onForm(true)}>
                {say(credential.source === 'service_account' ? text.edit : text.connect)}
              </Button>
            )}
            {credentialActionsOf(plugin, { canOpenPluginPage }).map((action) => (
              <Button
                key={action}
                tone={action === 'remove' ? 'danger' : 'neutral'}
                disabled={running !== null}
                onClick={() => run(plugin, action)}
              >
                <Icon name={credentialActionLooks[action].icon} />
                {say(credentialActionLooks[action].label)}
              </Button>
            ))}
          </div>
        )}
      </SetupBody>
    </>
  );
}

/** The keys of an account that belongs to the team. */
function ServiceAccountForm({
  agent,
  tile,
  onDone,
}: Pick<AccountPaneProps, 'agent' | 'tile'> & { onDone(): void }) {
  const say = useTranslate();
  const showToast = useShowToast();
  const { pluginsAccess } = useTeamBotAccess(agent.id);
  const { plugin, entry } = tile;
  const { pluginId } = plugin;
  // What others change meanwhile must not slip under what is typed.
  const [opened] = useState(plugin);
  const names = { name: titleOf(tile), botName: agent.name };
  const isCatalogKnown = useCatalogWithServers() !== undefined;
  const header = (
    <SetupHeader title={say(text.connect)} description={titleOf(tile)} back={{ onBack: onDone }} />
  );
  if (!isCatalogKnown)
    return (
      <>
        {header}
        <SetupBody>
          <CatalogWait />
        </SetupBody>
      </>
    );
  return (
    <>
      {header}
      <SetupBody>
        <KitText as="p" level="body2" color="secondary">
          {say(entry?.fields?.length ? text.fieldsLead : text.noFields, names)}
        </KitText>
        <PluginValuesForm
          place={`service-account:${agent.id}:${pluginId}`}
          access={pluginsAccess}
          entry={entry}
          plugin={plugin}
          needsValue={plugin.credential?.source !== 'service_account'}
          save={(values) => pluginsAccess.setVariables(opened, values)}
          onSaved={() => {
            showToast({ kind: 'success', text: say(text.saved, names) });
            onDone();
          }}
          onCancel={onDone}
        />
      </SetupBody>
    </>
  );
}
