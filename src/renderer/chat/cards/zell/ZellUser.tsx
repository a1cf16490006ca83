import { type ReactNode, useState } from 'react';
import type { SocialProfile } from '../../../../card-formats/zell/zell.ts';
import { zellProfileUrlOf } from '../../../../foundation/model/links/zellLinks.ts';
import { initialsOf } from '../../../platform/app-kit/avatar/initialsOf.ts';
import { KitAvatar } from '../../../platform/app-kit/avatar/KitAvatar.tsx';
import { KitAvatarStack } from '../../../platform/app-kit/avatar/KitAvatarStack.tsx';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { Message } from '../../../platform/messages/Message.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import { hasAccountFacts, hasFollowCounts } from './zellFacts.ts';
import { CardLine } from '../kit/CardFrame.tsx';
import { text } from './messages.ts';
import './zell.css';
import { useZellFormats } from './zellFormats.ts';
import { ZellLink } from './ZellLink.tsx';

type UserProps = { user: SocialProfile };

const AVATAR_LOOK = { tint: 'var(--mivren-bg-tertiary)', color: 'var(--mivren-text-secondary)' };

export const ZellAvatar = ({ user, sizePx }: UserProps & { sizePx: number }) => (
  <KitAvatar {...AVATAR_LOOK} sizePx={sizePx} src={user.avatarUrl} initials={initialsOf(user)} />
);

function ZellVerifiedBadge({ type, sizePx }: { type: SocialProfile['verified']; sizePx: number }) {
  const say = useTranslate();
  return (
    <svg
      className="tamb-zell-verified"
      data-type={type}
      role="img"
      aria-label={say(text.verified)}
      width={sizePx}
      height={sizePx}
      viewBox="0 0 22 22"
    >
      <path fill="currentColor" d="M11 2l7.800 4.500v9L11 20l-7.800-4.500v-9z" />
      <path fill="#fff" d="M9.900 14.700l-3.200-3.200l1.300-1.300l1.900 1.900l4.100-4.400l1.300 1.200z" />
    </svg>
  );
}

function ZellAffiliationBadge({
  affiliation,
  sizePx,
}: {
  affiliation: NonNullable<SocialProfile['affiliation']>;
  sizePx: number;
}) {
  const { badgeUrl, label } = affiliation;
  const [failedUrl, setFailedUrl] = useState<string>();
  if (failedUrl === badgeUrl) return null;
  return (
    <img
      src={badgeUrl}
      alt={label ?? ''}
      title={label}
      width={sizePx}
      height={sizePx}
      draggable={false}
      referrerPolicy="no-referrer"
      onError={() => setFailedUrl(badgeUrl)}
    />
  );
}

export function ZellNameLine({
  user,
  size = 'md',
  trailing,
}: UserProps & { size?: 'md' | 'lg'; trailing?: ReactNode }) {
  const badgePx = size === 'lg' ? 18 : 16;
  return (
    <span className="tamb-zell-name">
      <KitText level={size === 'lg' ? 'heading2' : 'body1'} weight="semibold" truncate>
        <bdi>{user.name}</bdi>
      </KitText>
      {user.verified && <ZellVerifiedBadge type={user.verified} sizePx={badgePx} />}
      {user.affiliation && <ZellAffiliationBadge affiliation={user.affiliation} sizePx={badgePx - 1} />}
      {trailing}
    </span>
  );
}

export const ZellHandle = ({ user }: UserProps) => <bdi dir="ltr">@{user.username}</bdi>;

/** Avatar, name and handle, as one link to the profile. */
export const ZellIdentity = ({
  user,
  size = 'md',
  note,
}: UserProps & { size?: 'md' | 'lg'; note?: string | undefined }) => (
  <ZellLink className="tamb-zell-identity" url={zellProfileUrlOf(user.username)}>
    <ZellAvatar user={user} sizePx={size === 'lg' ? 48 : 40} />
    <span className="tamb-card__text">
      <ZellNameLine user={user} size={size} />
      <CardLine>
        <ZellHandle user={user} />
        {note && ` · ${note}`}
      </CardLine>
    </span>
  </ZellLink>
);

export function ZellFollowedByLine({
  user: { followedBy },
  size = 'md',
  lines = 1,
}: UserProps & { size?: 'sm' | 'md'; lines?: 1 | 2 }) {
  const formats = useZellFormats();
  if (!followedBy) return null;
  const participants = followedBy.users.map(({ name, avatarUrl }) => ({
    ...AVATAR_LOOK,
    initials: initialsOf({ name }),
    src: avatarUrl ?? null,
  }));
  return (
    <span className="tamb-zell-line" data-gap="sm">
      <KitAvatarStack participants={participants} sizePx={size === 'sm' ? 16 : 20} />
      <KitText
        className="tamb-zell-followed-by"
        level={size === 'sm' ? 'caption' : 'label'}
        color="tertiary"
        truncate={lines === 1}
      >
        {formats.followedBy(followedBy)}
      </KitText>
    </span>
  );
}

export function ZellFollowCounts({ user }: UserProps) {
  const { count } = useZellFormats();
  if (!hasFollowCounts(user)) return null;
  const { followingCount, followersCount } = user;
  const components = { 0: <KitText level="body2" weight="semibold" color="primary" /> };
  return (
    <KitText className="tamb-zell-line" level="body2" color="tertiary">
      {followingCount !== undefined && (
        <span>
          <Message
            id={text.followingCount}
            values={{ following: count(followingCount) }}
            components={components}
          />
        </span>
      )}
      {followersCount !== undefined && (
        <span>
          <Message
            id={text.followersCount}
            values={{ followers: count(followersCount) }}
            components={components}
          />
        </span>
      )}
    </KitText>
  );
}

export function ZellAccountFacts({ user }: UserProps) {
  const say = useTranslate();
  const formats = useZellFormats();
  if (!hasAccountFacts(user)) return null;
  return (
    <KitText className="tamb-zell-line" level="body2" color="tertiary">
      {user.location && (
        <span className="tamb-zell-fact">
          <Icon name="map-pin" size="sm" />
          <bdi>{user.location}</bdi>
        </span>
      )}
      {user.joinedAtMs !== undefined && (
        <ZellLink
          className="tamb-zell-fact"
          title={say(text.about)}
          url={`${zellProfileUrlOf(user.username)}/about`}
        >
          <Icon name="calendar" size="sm" />
          <bdi>{formats.joined(user.joinedAtMs)}</bdi>
          <Icon name="chevron-right" size="xs" />
        </ZellLink>
      )}
    </KitText>
  );
}
