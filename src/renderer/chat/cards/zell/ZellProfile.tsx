import type { ReactElement } from 'react';
import type { SocialProfile } from '../../../../card-formats/zell/zell.ts';
import { zellProfileUrlOf } from '../../../../foundation/model/links/zellLinks.ts';
import { KitHoverCard } from '../../../platform/app-kit/floating/KitHoverCard.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { useEntriesSelector } from '../actions/useEntriesSelector.ts';
import { CardCarousel } from '../kit/CardCarousel.tsx';
import { CardFrame, CardLine, CardSection } from '../kit/CardFrame.tsx';
import { CardPicture } from '../kit/CardPicture.tsx';
import { knownProfileOf } from './conversation.ts';
import { text } from './messages.ts';
import { ZellFollowButton } from './ZellFollowButton.tsx';
import { ZellLink } from './ZellLink.tsx';
import {
  ZellAccountFacts,
  ZellAvatar,
  ZellFollowCounts,
  ZellFollowedByLine,
  ZellHandle,
  ZellIdentity,
  ZellNameLine,
} from './ZellUser.tsx';

interface ProfileProps {
  user: SocialProfile;
  canAsk: boolean;
}

const ProfileBody = ({ user, canAsk, close }: ProfileProps & { close?: () => void }) => (
  <CardSection>
    <div className="tamb-zell-head">
      <ZellIdentity user={user} size={close ? 'md' : 'lg'} />
      <ZellFollowButton user={user} canAsk={canAsk} {...(close && { onFollowAsked: close })} />
    </div>
    <Bio user={user} />
    <ZellAccountFacts user={user} />
    <ZellFollowCounts user={user} />
    {/* The hover card is narrow. */}
    <ZellFollowedByLine user={user} lines={close ? 2 : 1} />
  </CardSection>
);

const Bio = ({ user: { bio } }: { user: SocialProfile }) =>
  bio?.trim() && (
    <p className="tamb-zell-text" data-as="bio" dir="auto">
      {bio.trim()}
    </p>
  );

export const ZellProfile = ({ user, canAsk }: ProfileProps) => (
  <CardFrame label={useTranslate()(text.profileOf, { name: user.name })} data-zell-card="profile">
    {user.bannerUrl && (
      <div className="tamb-zell-banner">
        <CardPicture url={user.bannerUrl} size="fill" />
      </div>
    )}
    <ProfileBody {...{ user, canAsk }} />
  </CardFrame>
);

export const ZellWhoToFollow = ({ users, canAsk }: { users: readonly SocialProfile[]; canAsk: boolean }) => (
  <div data-zell-card="who_to_follow">
    <CardCarousel label={useTranslate()(text.whoToFollow)} tileWidthPx={184}>
      {users.map((user) => (
        <li key={user.username}>
          <CardFrame className="tamb-zell-tile" label={user.name}>
            <div>
              <ZellLink url={zellProfileUrlOf(user.username)}>
                <ZellAvatar user={user} sizePx={56} />
                <ZellNameLine user={user} />
                <CardLine>
                  <ZellHandle user={user} />
                </CardLine>
              </ZellLink>
              <Bio user={user} />
              <ZellFollowedByLine user={user} size="sm" />
              <ZellFollowButton {...{ user, canAsk }} />
            </div>
          </CardFrame>
        </li>
      ))}
    </CardCarousel>
  </div>
);

export interface ZellProfileHoverProps {
  username: string;
  children: ReactElement;
  /** Stands in for the children when no card of the conversation tells of this user. */
  unknown?: ReactElement;
}

export function ZellProfileHover({ username, children, unknown = children }: ZellProfileHoverProps) {
  const say = useTranslate();
  const user = useEntriesSelector(username, knownProfileOf);
  if (!user) return unknown;
  return (
    <KitHoverCard
      aria-label={say(text.profileOf, { name: user.name })}
      placement="bottom-start"
      openDelay={400}
      closeDelay={150}
      width={340}
      maxHeight="min(400px, var(--available-height))"
      contentStyle={{ padding: 0 }}
      content={(close) => <ProfileBody user={user} canAsk close={close} />}
    >
      {children}
    </KitHoverCard>
  );
}
