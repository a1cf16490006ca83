import type { ReactNode } from 'react';
import type { McpServerSummary } from '../../../contracts/host/connectors.ts';
import { accountKeyOf } from '../../client/integrations/mcp/connectorKeys.ts';
import { KitMenu } from '../../platform/app-kit/floating/KitMenu.tsx';
import { useCopyStatus } from '../../platform/clipboard/useCopyStatus.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { IconButton } from '../../platform/ui-kit/buttons/IconButton.tsx';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { text } from './messages.ts';
import type { AccountSignIn } from './pluginDetailProps.ts';
import { SignInStartButton } from './signIn.tsx';

const modeLabels = new Map([
  ['team-required', text['team-required']],
  ['team', text.team],
]);

/** Who added it, where that wasn't the user. */
export function InstallModeChip({ mode }: { mode: string | undefined }) {
  const say = useTranslate();
  const label = mode !== undefined && modeLabels.get(mode);
  return label ? (
    <Button size="lg" variant="ghost" disabled>
      {say(label)}
    </Button>
  ) : null;
}

export function ShareLinkButton({ url }: { url: string }) {
  const say = useTranslate();
  const { status, copy } = useCopyStatus();
  const label = { idle: text.share, copied: text.copied, error: text.copyFailed };
  return (
    <Button size="lg" leadingIcon={status === 'copied' ? 'check' : 'link'} onClick={() => void copy(url)}>
      {say(label[status])}
    </Button>
  );
}

export type InstallStep = 'add' | 'adding' | 'remove' | 'removing';

interface InstallButtonProps {
  step: InstallStep;
  /** It isn't known yet whether it is added. */
  isChecking?: boolean | undefined;
  isDisabled: boolean;
  /** Why it can't be done at all. */
  blockedReason?: string | undefined;
  autoFocus?: boolean;
  onPress(): void;
}

export function InstallButton({
  step,
  isChecking = false,
  isDisabled,
  blockedReason,
  autoFocus,
  onPress,
}: InstallButtonProps) {
  const say = useTranslate();
  const isChanging = step === 'adding' || step === 'removing';
  return (
    <Button
      size="lg"
      variant={step === 'add' || step === 'adding' ? 'primary' : 'secondary'}
      isPending={isChanging || isChecking}
      pendingLabel={isChanging && say(text[step])}
      disabled={isDisabled}
      heldReason={blockedReason}
      autoFocus={autoFocus}
      onClick={onPress}
    >
      {say(text[step])}
    </Button>
  );
}

export interface RemoveMenuItem {
  label: string;
  blockedReason?: string | undefined;
  onRemove(): void;
}

interface HeaderActionGroupProps {
  /** Adds or removes the plugin. */
  removeAction: ReactNode;
  connectSlot?: McpServerSummary | undefined;
  removeMenuItem?: RemoveMenuItem | undefined;
  isBusy: boolean;
  autoFocus?: boolean;
  onSignIn(account: AccountSignIn): void;
}

/** If an account waits for its sign-in, that button comes first, and the removal goes into a menu. */
export function HeaderActionGroup({
  removeAction,
  connectSlot,
  removeMenuItem,
  isBusy,
  autoFocus,
  onSignIn,
}: HeaderActionGroupProps) {
  const say = useTranslate();
  if (!connectSlot) return removeAction;
  const connect = (
    <SignInStartButton
      size="lg"
      variant="primary"
      server={connectSlot}
      isBusy={isBusy}
      idleLabel={say(text.connect)}
      autoFocus={autoFocus}
      onStart={() => onSignIn({ serverId: connectSlot.id, accountKey: accountKeyOf(connectSlot) })}
    />
  );
  if (!removeMenuItem)
    return (
      <>
        {removeAction}
        {connect}
      </>
    );
  const { label, blockedReason, onRemove } = removeMenuItem;
  return (
    <>
      {connect}
      <KitMenu.Root>
        <KitMenu.Trigger>
          <IconButton
            icon="ellipsis"
            variant="secondary"
            size="lg"
            rounded
            disabled={isBusy}
            aria-label={say(text.moreActions)}
            title={say(text.moreActions)}
          />
        </KitMenu.Trigger>
        <KitMenu.Content minWidth={160} placement="bottom-end" aria-label={say(text.moreActions)}>
          <KitMenu.Item
            tone="danger"
            leading={<Icon name="trash" color="red" />}
            description={blockedReason}
            disabled={blockedReason !== undefined}
            onSelect={onRemove}
          >
            {label}
          </KitMenu.Item>
        </KitMenu.Content>
      </KitMenu.Root>
    </>
  );
}
