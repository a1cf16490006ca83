import { manageScreen } from '../../bots/manage/lazyManageScreen.ts';
import { draftOf, fillComposer, isVacant, seedComposer } from '../../chat/composer/intake/fillComposer.ts';
import type { ManageOpenState } from '../../client/directory/manageStage.ts';
import type { PromptContent } from '../../client/rich-text/promptDocument.ts';
import { useClient } from '../../client/useClient.tsx';

const BotManageScreen = manageScreen.component((module) => module.BotManageScreen);

/** Joins the manage screen to the chat whose place it takes. */
export function ManagePaneFrame({ opened }: { opened: ManageOpenState }) {
  const client = useClient();
  const { agentId } = opened;
  const seedDraft = (content: PromptContent) => {
    if (isVacant(draftOf(client, agentId))) fillComposer(client, { agentId, ...content });
    else seedComposer(client, agentId, content.prompt);
    // This closes the screen. The draft is that of the main chat, and a thread may have been open.
    client.selection.select(agentId, { sessionId: '' });
  };
  return (
    <div className="tamb-shell__chat-row">
      <BotManageScreen {...{ opened, seedDraft }} onClose={client.manageStage.close} />
    </div>
  );
}
