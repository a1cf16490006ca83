import type { MessageId } from '../../../../foundation/messages/defineMessages.ts';
import type { AgentRow } from '../../../client/roster/agentRow.ts';
import { KitMenu } from '../../../platform/app-kit/floating/KitMenu.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import type { IconName } from '../../../platform/ui-kit/icon/namedIcons.ts';
import type { OpenTemplateDetails } from '../details/useTemplateDetailsDialog.tsx';
import { text as shared } from '../messages.ts';
import { useDeleteTemplate } from '../useDeleteTemplate.ts';
import { text } from './messages.ts';
import { BotCopyPicture, IconTile } from './tilePictures.tsx';
import type { TemplateMenu, useSharePrompt } from './useTemplateMenu.ts';

interface TemplateEntriesProps {
  agent: AgentRow;
  menu: TemplateMenu;
  prompt: ReturnType<typeof useSharePrompt>;
  look: 'rows' | 'tiles';
  onOpenDetails: OpenTemplateDetails | undefined;
}

/** What can be done about a Bot's template, as both menus offer it. */
export function TemplateEntries({ agent, menu, prompt, look, onOpenDetails }: TemplateEntriesProps) {
  const say = useTranslate();
  const deleteTemplate = useDeleteTemplate();
  const { state } = menu;
  const isTiles = look === 'tiles';
  const face = (icon: IconName, hint: MessageId) =>
    isTiles
      ? { leading: <IconTile icon={icon} />, description: say(hint) }
      : { leading: <Icon name={icon} /> };

  if (state.kind === 'loading') return <KitMenu.LoadingState />;
  if (state.kind === 'failed')
    return (
      <KitMenu.Item {...face('refresh', shared.tryAgain)} closeOnSelect={false} onSelect={menu.reload}>
        {say(text.readFailed)}
      </KitMenu.Item>
    );
  if (state.kind === 'share')
    return (
      <KitMenu.Item
        {...face('shapes-square-circle', text.shareLinkHint)}
        {...(isTiles && { leading: <BotCopyPicture agent={agent} /> })}
        disabled={prompt.isPending}
        onSelect={() => prompt.send('create')}
      >
        {say(isTiles ? text.shareLink : text.create)}
      </KitMenu.Item>
    );
  if (!('template' in state)) return null;
  const { kind, template } = state;
  return (
    <>
      {kind === 'update' && onOpenDetails && (
        <KitMenu.Item
          {...face('search', text.viewHint)}
          onSelect={() => onOpenDetails({ agentId: agent.id, template })}
        >
          {say(shared.viewDetails)}
        </KitMenu.Item>
      )}
      {kind === 'update' && menu.canCreateFromSource && (
        <KitMenu.Item
          {...face('refresh', text.updateHint)}
          disabled={prompt.isPending}
          onSelect={() => prompt.send('update')}
        >
          {say(text.update)}
        </KitMenu.Item>
      )}
      <KitMenu.Item
        {...face('trash', text.deleteHint)}
        {...(isTiles && { leading: <IconTile icon="trash" isDanger /> })}
        tone="danger"
        onSelect={() => void deleteTemplate(template)}
      >
        {say(shared.deleteTemplate)}
      </KitMenu.Item>
    </>
  );
}
