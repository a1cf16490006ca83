import { use, useEffect } from 'react';
import { ShellActionsContext } from '../../../client/shellActions.ts';
import { useTeamBotsAvailable } from '../../../client/team/useTeamBotFacts.ts';
import { useClient } from '../../../client/useClient.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { text } from '../messages.ts';
import { text as sectionText } from '../sections/messages.ts';
import { ActionItem } from './ActionItem.tsx';

export interface NewBotActions {
  onNew(kind: 'bot' | 'group' | 'chat'): void;
  onNewSection(): void;
}

export function NewBotMenu({ actions }: { actions: NewBotActions }) {
  const say = useTranslate();
  const browseTeamBots = use(ShellActionsContext)?.browseTeamBots;
  const hasTeamBots = useTeamBotsAvailable();
  const { reportBotCreate } = useClient().reports;
  useEffect(() => reportBotCreate({ action: 'menu_opened', entrypoint: 'rail' }), [reportBotCreate]);
  return (
    <>
      <ActionItem icon="plus" onSelect={() => actions.onNew('bot')}>
        {say(text.newBot)}
      </ActionItem>
      <ActionItem icon="pencil-square" onSelect={() => actions.onNew('chat')}>
        {say(text.newChat)}
      </ActionItem>
      <ActionItem icon="people" onSelect={() => actions.onNew('group')}>
        {say(text.newGroupChat)}
      </ActionItem>
      {hasTeamBots && browseTeamBots && (
        <ActionItem
          icon="building"
          onSelect={() => {
            reportBotCreate({ action: 'browse_opened', entrypoint: 'new_bot_menu' });
            browseTeamBots();
          }}
        >
          {say(text.browseTeamBots)}
        </ActionItem>
      )}
      <ActionItem icon="folder-plus" onSelect={actions.onNewSection}>
        {say(sectionText.new)}
      </ActionItem>
    </>
  );
}
