import { useState } from 'react';
import { canManageBot } from '../../client/team/teamBotRules.ts';
import type { CatalogEntry } from '../../connectors/catalog/catalogEntry.ts';
import { PluginTile } from '../../connectors/custom-server/teamBotParts.tsx';
import { KitDialogAction } from '../../platform/app-kit/dialog/actions.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { SetupActions, SetupBody, SetupHeader, SetupPageHeader } from '../setup/dialogShell.tsx';
import { PluginValuesForm } from '../setup/PluginValuesForm.tsx';
import { WriteFailureNotice } from '../setup/WriteFailureNotice.tsx';
import { text } from './messages.ts';
import { type PaneProps, report } from './pane.ts';
import { SkillsRow } from './SkillsRow.tsx';

export function EntryPane(props: PaneProps & { entry: CatalogEntry; isAdded: boolean }) {
  const { agent, access, entry, isAdded, needsSetup, go } = props;
  const say = useTranslate();
  const { id: entryId, displayName, description, iconUrl, skills } = entry;
  // The form stays when only the plugin was added and its values weren't, so that they can be sent again.
  const [hasForm] = useState(canManageBot(agent) && !isAdded && needsSetup(entry));
  return (
    <>
      <SetupHeader back={{ onBack: () => go({ kind: 'list' }) }} />
      <SetupBody>
        <SetupPageHeader
          mark={<PluginTile name={displayName} iconUrl={iconUrl} />}
          title={displayName}
          description={description}
        />
        <SkillsRow
          count={skills.length}
          onOpen={() => go({ kind: 'catalog-skills', entryId, from: 'list' })}
        />
        {hasForm ? (
          <PluginValuesForm
            place={`new-plugin:${agent.id}:${entryId}`}
            access={access}
            entry={entry}
            saveLabel={say(text.addTo, { botName: agent.name })}
            save={(values) => access.add(entryId, values)}
            onSaved={() => go({ kind: 'list' })}
          />
        ) : (
          <WriteFailureNotice failure={access.writeFailed} />
        )}
      </SetupBody>
      {canManageBot(agent) && !hasForm && (
        <SetupActions>
          <KitDialogAction
            variant="primary"
            disabled={isAdded || !access.known}
            isPending={access.isPending}
            onClick={() => report(access.add(entryId))}
          >
            {say(isAdded ? text.added : text.addTo, { botName: agent.name })}
          </KitDialogAction>
        </SetupActions>
      )}
    </>
  );
}
