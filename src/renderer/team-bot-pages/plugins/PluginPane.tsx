import { use, useState } from 'react';
import type { BotPlugin } from '../../../contracts/host/botContents.ts';
import { credentialLineOf } from '../../bots/manage/connectors/credentialActions.ts';
import { canManageBot } from '../../client/team/teamBotRules.ts';
import { CustomConnectorForm } from '../../connectors/custom-server/CustomConnectorForm.tsx';
import { ConnectorTypeBadge, PluginTile } from '../../connectors/custom-server/teamBotParts.tsx';
import { KitDialogAction, KitDialogActionsSpacer } from '../../platform/app-kit/dialog/actions.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import {
  SetupActions,
  SetupActionsHostContext,
  SetupBody,
  SetupHeader,
  SetupPageHeader,
} from '../setup/dialogShell.tsx';
import { PluginValuesForm } from '../setup/PluginValuesForm.tsx';
import { WriteFailureNotice } from '../setup/WriteFailureNotice.tsx';
import { text } from './messages.ts';
import { type PaneProps, titleOf, report, isOwnServer, namesOf } from './pane.ts';
import { SkillsRow } from './SkillsRow.tsx';
import { useAskToRemove } from '../setup/useAskToRemove.ts';

export function PluginPane(props: PaneProps & { plugin: BotPlugin; from: 'list' | 'connected' | 'close' }) {
  const { agent, access, catalog = [], plugin, from, go, onClose } = props;
  const texts = useTexts();
  const { say } = texts;
  const askToRemove = useAskToRemove(agent, text);
  const actionsHost = use(SetupActionsHostContext);
  const { pluginId, connectorType, skills } = plugin;
  // What others change meanwhile must not slip under what is typed.
  const [opened] = useState(plugin);
  const [removeFailure, setRemoveFailure] = useState<unknown>(null);
  const entry = catalog.find(({ id }) => id === pluginId);
  const title = titleOf(plugin, entry);
  const credentialLine = credentialLineOf(texts, plugin);
  const goBack = () => (from === 'close' ? onClose() : go({ kind: from }));
  const isCustom = isOwnServer(plugin);
  const canManage = canManageBot(agent);
  // The keys of an account for everybody have a dialog of their own.
  const hasForm =
    canManage && !isCustom && entry?.fields !== undefined && !plugin.credential?.supportsServiceAccount;
  const hasServerForm = canManage && isCustom;
  const remove = async () => {
    if (!(await askToRemove(title))) return;
    await access.remove(pluginId).catch((error: unknown) => {
      setRemoveFailure(error);
      throw error;
    });
  };
  const removal = (
    <KitDialogAction variant="ghost" destructive disabled={access.isPending} onClick={() => report(remove())}>
      {say(text.removeFrom, { botName: agent.name })}
    </KitDialogAction>
  );
  return (
    <>
      <SetupHeader back={{ onBack: goBack }} />
      <SetupBody>
        <SetupPageHeader
          mark={<PluginTile name={title} iconUrl={plugin.logoUrl ?? entry?.iconUrl} />}
          title={title}
          description={plugin.description || entry?.description}
        />
        {credentialLine ? (
          <KitText level="label" color="secondary">
            {credentialLine}
          </KitText>
        ) : (
          <ConnectorTypeBadge type={connectorType} />
        )}
        <SkillsRow count={skills.length} onOpen={() => go({ kind: 'plugin-skills', pluginId, from })} />
        {!hasForm && !hasServerForm && <WriteFailureNotice failure={access.writeFailed} />}
        {hasServerForm && (
          <>
            <div>{removal}</div>
            {/* The form tells by itself how a save failed. */}
            <WriteFailureNotice failure={access.writeFailed === removeFailure ? removeFailure : null} />
            <CustomConnectorForm
              kind="edit"
              // What was typed over an older configuration isn't brought back over this one.
              place={`custom-server:${agent.id}:${pluginId}:${opened.mcpConfigJson}`}
              plugin={{ name: plugin.name, mcpConfigJson: plugin.mcpConfigJson ?? '' }}
              existingServerNames={namesOf(access)}
              pinnedActionsHost={actionsHost}
              failure={null}
              isPending={access.isPending}
              updateServer={async (name, config) => {
                await access.updateCustom(opened, { name, config });
                goBack();
              }}
              onDone={goBack}
            />
          </>
        )}
        {hasForm && (
          <PluginValuesForm
            place={`plugin-values:${agent.id}:${pluginId}`}
            access={access}
            entry={entry}
            plugin={plugin}
            save={(values) => access.setVariables(opened, values)}
            onSaved={goBack}
          >
            {removal}
            <KitDialogActionsSpacer />
          </PluginValuesForm>
        )}
      </SetupBody>
      {canManage && !isCustom && !hasForm && <SetupActions>{removal}</SetupActions>}
    </>
  );
}
