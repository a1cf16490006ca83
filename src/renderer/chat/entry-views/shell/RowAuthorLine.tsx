import { memo, useContext } from 'react';
import { useAgentLabel } from '../../../client/selection/useAgentLabel.ts';
import { RowEngagedContext } from '../hover-actions/useRowEngagement.ts';
import { AuthorAvatar, AuthorProfileHoverCard } from '../pieces/AuthorAvatar.tsx';
import { useRosterBot } from '../pieces/useRosterBot.ts';
import { RowTime } from './rowTimes.tsx';

export interface RowAuthorLineProps {
  id: string;
  name: string;
  kind: string | undefined;
  avatarUrl: string | undefined;
  isPerson: boolean | undefined;
  timestampMs: number | null;
}

/** Names who speaks from here on, in a chat with several speakers. */
export const RowAuthorLine = memo(function RowAuthorLine({
  avatarUrl,
  isPerson,
  timestampMs,
  ...author
}: RowAuthorLineProps) {
  const isEngaged = useContext(RowEngagedContext);
  const agent = useRosterBot(isPerson ? undefined : author.id);
  const name = useAgentLabel(agent).name || author.name;
  const avatar = { agent, author, avatarUrl, isPerson };
  const label = <bdi>{name}</bdi>;
  return (
    <div className="tamb-row__author" data-find-skip="">
      <span className="tamb-row__mark" aria-hidden>
        <AuthorAvatar {...avatar} />
      </span>
      {isEngaged ? (
        <AuthorProfileHoverCard name={name} agent={agent} avatar={<AuthorAvatar {...avatar} size="lg" />}>
          {label}
        </AuthorProfileHoverCard>
      ) : (
        label
      )}
      {timestampMs !== null && <RowTime timestampMs={timestampMs} />}
    </div>
  );
});
