import { credentialLineOf } from '../../bots/manage/connectors/credentialActions.ts';
import { shownValueOf } from '../../client/reads/readView.tsx';
import { canManageBot } from '../../client/team/teamBotRules.ts';
import { PluginTile, SecretTile } from '../../connectors/custom-server/teamBotParts.tsx';
import { InfoPaneRow } from '../../platform/app-kit/info-pane/InfoPaneRow.tsx';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { SetupBody, SetupHeader } from '../setup/dialogShell.tsx';
import { RowsFooter } from '../setup/RowsFooter.tsx';
import { SetupAddToggle } from '../setup/SetupAddToggle.tsx';
import { SetupSection } from '../setup/SetupSection.tsx';
import { WriteFailureNotice } from '../setup/WriteFailureNotice.tsx';
import { text } from './messages.ts';
import { type PaneProps, titleOf, report, useRemovePlugin } from './pane.ts';
import { sortedSecrets } from './secrets.tsx';

export function ConnectedPane(props: PaneProps) {
  const { agent, access, catalog = [], secrets, go } = props;
  const removePlugin = useRemovePlugin(props);
  const texts = useTexts();
  const { say, locale } = texts;
  const isHeld = access.isPending || !access.known;
  const shared = sortedSecrets((secrets && shownValueOf(secrets.secrets)) ?? [], locale);
  return (
    <>
      <SetupHeader title={say(text.connected)} back={{ onBack: () => go({ kind: 'list' }) }} />
      <SetupBody>
        <WriteFailureNotice failure={access.writeFailed} />
        {access.listing.panel({
          value: ({ plugins }) => (
            <SetupSection
              label={say(text.connected)}
              emptyLabel={say(text.nothingConnected)}
              rows={[
                ...plugins
                  .filter(({ isBotSkills }) => !isBotSkills)
                  .map((plugin) => {
                    const { pluginId } = plugin;
                    const entry = catalog.find(({ id }) => id === pluginId);
                    const title = titleOf(plugin, entry);
                    return (
                      <InfoPaneRow
                        key={pluginId}
                        lead={<PluginTile name={title} iconUrl={plugin.logoUrl ?? entry?.iconUrl} />}
                        title={title}
                        meta={credentialLineOf(texts, plugin) ?? (plugin.description || entry?.description)}
                        paneKey={`plugin:${pluginId}`}
                        isDisabled={isHeld}
                        onOpen={() => go({ kind: 'plugin', pluginId, from: 'connected' })}
                        trailing={
                          canManageBot(agent) && (
                            <SetupAddToggle
                              title={title}
                              addedLabel={say(text.added)}
                              isAdded
                              isDisabled={isHeld}
                              onChange={() => report(removePlugin(plugin, title))}
                            />
                          )
                        }
                      />
                    );
                  }),
                ...shared.map(({ name, description }) => (
                  <InfoPaneRow
                    key={`secret ${name}`}
                    lead={<SecretTile name={name} />}
                    title={name}
                    meta={description}
                    end="chevron"
                    paneKey={`secret:${name}`}
                    onOpen={() => go({ kind: 'secret', name, from: 'connected' })}
                  />
                )),
              ]}
            />
          ),
        })}
        {secrets?.secrets.row({ value: () => null })}
      </SetupBody>
      {canManageBot(agent) && <RowsFooter label={say(text.addMore)} onAddMore={() => go({ kind: 'list' })} />}
    </>
  );
}
