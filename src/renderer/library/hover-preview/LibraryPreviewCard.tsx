import { agentDisplayName } from '../../../foundation/model/bots/agentDisplayName.ts';
import { AgentPhotoOrMark } from '../../avatars/AgentAvatar.tsx';
import { formatTranscriptTimestamp } from '../../chat/rows/timestamps.ts';
import type { AgentRow } from '../../client/roster/agentRow.ts';
import { useClient } from '../../client/useClient.tsx';
import { InRoomContext } from '../../media/mediaAccess.ts';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { text } from './messages.ts';
import { ExcerptBody, LinkBody, PictureBody, VisualBody } from './bodies.tsx';
import type { PreviewBody, PreviewSubject } from './describePreview.ts';
import './preview.css';

const privacies = {
  private: { icon: 'lock', label: text.private },
  team: { icon: 'people', label: text.team },
  public: { icon: 'globe', label: text.public },
} as const;

export interface LibraryPreviewCardProps {
  subject: PreviewSubject;
  title: string;
  /** The Bot that made it. */
  agent: AgentRow;
}

/** What shows while the pointer rests on a row. */
export function LibraryPreviewCard({ subject, title, agent }: LibraryPreviewCardProps) {
  const texts = useTexts();
  const { typeLabel, body, timestampMs, privacy } = subject;
  const rows = useStoreSelector(useClient().roster.snapshots, ({ agents }) => agents.rows, Object.is);
  const sender = agentDisplayName(agent, rows, texts).name;
  const date = timestampMs === null ? null : formatTranscriptTimestamp(texts, timestampMs);
  const badge = privacy && privacy !== 'unknown' ? privacies[privacy] : null;
  return (
    <InRoomContext value={agent.people !== undefined}>
      <div className="tamb-library-preview">
        {body && <Picture body={body} />}
        <div className="tamb-library-preview__words">
          <KitText level="label" color="tertiary">
            {typeLabel}
          </KitText>
          <KitText as="p" weight="medium" dir="auto">
            {title}
          </KitText>
          {body && <Words body={body} />}
        </div>
        <footer>
          <AgentPhotoOrMark agent={agent} sizePx={20} />
          <KitText level="label" color="secondary" truncate>
            {[sender, date].filter(Boolean).join(' · ')}
          </KitText>
          {badge && (
            <span className="tamb-library-preview__privacy">
              <Icon name={badge.icon} size="xs" />
              {texts.say(badge.label)}
            </span>
          )}
        </footer>
      </div>
    </InRoomContext>
  );
}

function Picture({ body }: { body: PreviewBody }) {
  switch (body.kind) {
    case 'image':
    case 'video':
      return <VisualBody key={body.source} isFilm={body.kind === 'video'} source={body.source} />;
    case 'picture':
      return <PictureBody key={body.url} url={body.url} />;
    default:
      return null;
  }
}

function Words({ body }: { body: PreviewBody }) {
  switch (body.kind) {
    case 'link':
      return <LinkBody url={body.url} />;
    case 'document':
      return <ExcerptBody request={body} />;
    case 'file-text':
      return <ExcerptBody request={{ kind: 'file', source: body.source }} />;
    default:
      return null;
  }
}
