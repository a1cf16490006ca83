import type { ComponentProps, ReactNode } from 'react';
import { PersonMonogramAvatar } from '../../avatars/PersonAvatar.tsx';
import { useAuthState } from '../../client/account/useAuth.ts';
import { useLinkOpener } from '../../client/links/linkOpener.ts';
import { KitMenu } from '../../platform/app-kit/floating/KitMenu.tsx';
import { KitSpinner } from '../../platform/app-kit/status/activity.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useCopyStatus } from '../../platform/clipboard/useCopyStatus.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { IconButton } from '../../platform/ui-kit/buttons/IconButton.tsx';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import type { IconName } from '../../platform/ui-kit/icon/namedIcons.ts';
import { text } from './messages.ts';
import type { SharePhase } from './savePhase.ts';
import './sharing.css';
import type { KnownPrincipal } from './usePrincipals.ts';
import type { ShareFailure } from './useShareChange.ts';

const AVATAR_PX = 32;

/** Opens the share popover, and shows how its changes fare. */
export function ShareTrigger({
  phase = 'idle',
  ...button
}: Omit<ComponentProps<typeof Button>, 'children'> & { phase?: SharePhase }) {
  const say = useTranslate();
  const icons = { idle: 'arrow-bracket-from-up', saving: <KitSpinner size={14} />, saved: 'check' } as const;
  return (
    <Button
      variant="primary"
      size="lg"
      className="tamb-share-trigger"
      leadingIcon={icons[phase]}
      aria-label={say(text.share)}
      {...button}
    >
      <span>{say(text.share)}</span>
    </Button>
  );
}

export function OpenFullPageButton({ href }: { href: string }) {
  const say = useTranslate();
  const open = useLinkOpener();
  const label = say(text.openFullPage);
  return (
    <IconButton
      variant="ghost"
      icon="arrow-right-up"
      aria-label={label}
      title={label}
      onClick={() => open(href)}
    />
  );
}

const copyLabels = { idle: text.copyLink, copied: text.copied, error: text.copyFailed } as const;

export function CopyLinkButton({ href, onCopied }: { href: string; onCopied(): void }) {
  const say = useTranslate();
  const { status, copy } = useCopyStatus();
  return (
    <Button
      size="md"
      variant="secondary"
      leadingIcon={status === 'copied' ? 'check' : 'copy'}
      onClick={() => void copy(href).then((isCopied) => isCopied && onCopied())}
    >
      {say(copyLabels[status])}
    </Button>
  );
}

interface PeopleRowProps {
  leading: ReactNode;
  title: ReactNode;
  detail?: ReactNode;
  trailing: ReactNode;
}

export const PeopleRow = ({ leading, title, detail, trailing }: PeopleRowProps) => (
  <li className="tamb-page-share__row">
    {leading}
    <div>
      <KitText level="body2" truncate>
        <bdi>{title}</bdi>
      </KitText>
      {detail && (
        <KitText level="label" color="tertiary" truncate>
          <bdi>{detail}</bdi>
        </KitText>
      )}
    </div>
    {trailing}
  </li>
);

const PersonMark = (person: { name: string; email?: string; avatarUrl?: string | undefined }) => (
  <PersonMonogramAvatar
    person={{ name: person.name, email: person.email ?? '', avatarDataUrl: person.avatarUrl ?? null }}
    sizePx={AVATAR_PX}
  />
);

export const IconMark = ({ icon }: { icon: IconName }) => (
  <span className="tamb-page-share__mark" aria-hidden>
    <Icon name={icon} size="sm" />
  </span>
);

export const PeopleMark = ({ known: { principal, name, detail } }: { known: KnownPrincipal }) =>
  principal.kind === 'user' ? (
    <PersonMark name={name} email={detail} />
  ) : (
    <IconMark icon={principal.kind === 'group' ? 'people' : 'building'} />
  );

/** The user, whose page it is. */
export function OwnerRow() {
  const say = useTranslate();
  const { status } = useAuthState();
  const { displayName = '', email = '', profilePictureUrl } = status.kind === 'logged-in' ? status : {};
  return (
    <PeopleRow
      leading={<PersonMark name={displayName} email={email} avatarUrl={profilePictureUrl} />}
      title={displayName.trim() || say(text.you)}
      detail={email}
      trailing={
        <KitText level="label" color="tertiary">
          {say(text.owner)}
        </KitText>
      }
    />
  );
}

/** While a change is under way, its button keeps the focus. */
export function PersonAccessMenu(props: { name: string; isBusy: boolean; onRemove(): void }) {
  const say = useTranslate();
  const label = say(text.accessFor, { name: props.name });
  return (
    <KitMenu.Root>
      <KitMenu.Trigger>
        <Button size="sm" variant="ghost" trailingIcon="chevron-down" aria-label={label}>
          {say(text.viewer)}
        </Button>
      </KitMenu.Trigger>
      <KitMenu.Content placement="bottom-end" aria-label={label}>
        <KitMenu.Item
          tone="danger"
          leading={<Icon name="trash" />}
          disabled={props.isBusy}
          onSelect={props.onRemove}
        >
          {say(text.remove)}
        </KitMenu.Item>
      </KitMenu.Content>
    </KitMenu.Root>
  );
}

export function PeopleRowPlaceholder({ hasDetail }: { hasDetail: boolean }) {
  const say = useTranslate();
  return (
    <li className="tamb-page-share__row" aria-hidden>
      <i className="tamb-page-share__holder" data-shape="mark" />
      <div>
        <i className="tamb-page-share__holder" />
        {hasDetail && <i className="tamb-page-share__holder" data-shape="detail" />}
      </div>
      <Button size="sm" variant="secondary" disabled>
        {say(text.viewer)}
      </Button>
    </li>
  );
}

export const PeopleFieldNote = ({ reason }: { reason: string }) => (
  <div className="tamb-page-share__note" role="note">
    <Icon name="lock" size="sm" />
    <KitText level="body2" color="secondary">
      {reason}
    </KitText>
  </div>
);

export function ShareFailureNotice({ failure }: { failure: ShareFailure }) {
  const say = useTranslate();
  return (
    <div className="tamb-page-share__failure" role="alert">
      <Icon name="exclamation-circle" size="sm" color="red" />
      <KitText level="body2">{failure.text}</KitText>
      <Button size="sm" variant="secondary" onClick={failure.retry}>
        {say(text.retry)}
      </Button>
    </div>
  );
}
