import type { ReactElement, ReactNode } from 'react';
import { AgentAvatar } from '../../../avatars/AgentAvatar.tsx';
import { PersonAvatar } from '../../../avatars/PersonAvatar.tsx';
import type { AgentRow } from '../../../client/roster/agentRow.ts';
import { type AvatarSize, avatarPx } from '../../../platform/app-kit/avatar/sizes.ts';
import { KitHoverCard } from '../../../platform/app-kit/floating/KitHoverCard.tsx';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { CloudAgentMark } from '../system-events/CloudAgentPeer.tsx';
import { text } from './messages.ts';
import './pieces.css';

export interface AuthorAvatarProps {
  agent?: AgentRow;
  author: { id: string; name: string; kind?: string };
  avatarUrl?: string;
  isPerson?: boolean;
  size?: AvatarSize;
}

export function AuthorAvatar({ agent, author, avatarUrl, isPerson = false, size = 'md' }: AuthorAvatarProps) {
  if (agent) return <AgentAvatar agent={agent} size={size} />;
  if (author.kind === 'cloud-agent') return <CloudAgentMark sizePx={avatarPx(size)} />;
  return (
    <PersonAvatar
      id={author.id}
      avatarUrl={avatarUrl}
      personName={isPerson ? author.name : undefined}
      size={size}
    />
  );
}

export interface AuthorProfileHoverCardProps {
  name: string;
  agent?: AgentRow;
  avatar: ReactNode;
  children: ReactElement;
}

export function AuthorProfileHoverCard({ name, agent, avatar, children }: AuthorProfileHoverCardProps) {
  const say = useTranslate();
  const profile = () => (
    <div className="tamb-author-profile">
      {avatar}
      <div>
        <KitText as="p" weight="semibold" truncate>
          {name}
        </KitText>
        {agent?.title && (
          <KitText as="p" level="label" color="tertiary" truncate>
            {agent.title}
          </KitText>
        )}
      </div>
      {agent?.description && (
        <KitText as="p" level="label" color="secondary" className="tamb-author-profile__description">
          {agent.description}
        </KitText>
      )}
    </div>
  );
  return (
    <KitHoverCard
      aria-label={say(text.profile, { name })}
      openDelay={400}
      closeDelay={120}
      width={260}
      content={profile}
    >
      {children}
    </KitHoverCard>
  );
}
