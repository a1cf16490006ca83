import { useClient } from '../../client/useClient.tsx';
import { KitMenu } from '../../platform/app-kit/floating/KitMenu.tsx';
import { useCopiedFlag } from '../../platform/clipboard/useCopyStatus.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { IconButton } from '../../platform/ui-kit/buttons/IconButton.tsx';
import { text } from './messages.ts';

export interface VoiceCallMenuProps {
  conversationId: string | null | undefined;
  requestId?: string | null | undefined;
  isVeltamordUser: boolean;
  showsNudges: boolean;
  onChangeShowsNudges(shows: boolean): void;
}

/** Whether the user is one of the platform's own staff, who see more of how a call went. */
export const useIsVeltamordUser = (): boolean =>
  useStoreSelector(
    useClient().auth.snapshots,
    ({ status }) => status.kind === 'logged-in' && status.isVeltamordUser === true,
  );

/** For reports about a call: the ids to name it by. */
export function VoiceCallMenu({
  conversationId,
  requestId,
  isVeltamordUser,
  showsNudges,
  onChangeShowsNudges,
}: VoiceCallMenuProps) {
  const say = useTranslate();
  const [isCopied, copy] = useCopiedFlag();
  if (!conversationId && !requestId && !isVeltamordUser) return null;
  return (
    <span data-voice-call-tools>
      <KitMenu.Root>
        <KitMenu.Trigger>
          <IconButton
            icon={isCopied ? 'check' : 'ellipsis'}
            rounded
            size="lg"
            aria-label={say(text.moreActions)}
            title={say(text.moreActions)}
            data-voice-call-menu
          />
        </KitMenu.Trigger>
        <KitMenu.Content placement="bottom-start" aria-label={say(text.moreActions)}>
          {(conversationId || requestId) && (
            <KitMenu.Section>
              {conversationId && (
                <KitMenu.Item onSelect={() => void copy(conversationId)}>
                  {say(text.copyConversationId)}
                </KitMenu.Item>
              )}
              {requestId && (
                <KitMenu.Item onSelect={() => void copy(requestId)}>{say(text.copyRequestId)}</KitMenu.Item>
              )}
            </KitMenu.Section>
          )}
          {isVeltamordUser && (
            <KitMenu.Section>
              <KitMenu.CheckboxItem checked={showsNudges} onChange={(shows) => onChangeShowsNudges(shows)}>
                {say(text.showNudges)}
              </KitMenu.CheckboxItem>
            </KitMenu.Section>
          )}
        </KitMenu.Content>
      </KitMenu.Root>
    </span>
  );
}
