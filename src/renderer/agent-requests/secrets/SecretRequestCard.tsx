import { type ReactNode, useId } from 'react';
import type { SendMessageEntry } from '../../../card-formats/transcriptEntry.ts';
import { isUnknownRecord } from '../../../foundation/validate/records.ts';
import { RequestText } from '../../chat/answers/RequestCard.tsx';
import { RequestEntry } from '../../chat/answers/RequestEntry.tsx';
import { useAnswer } from '../../chat/answers/useAnswer.ts';
import { visibleLineOf } from '../../chat/answers/visibleText.ts';
import type { CardViewProps } from '../../chat/entry-views/pieces/cardRoutes.tsx';
import { useTranscriptInteractions } from '../../chat/entry-views/pieces/TranscriptInteractions.tsx';
import { useClient } from '../../client/useClient.tsx';
import { KitTile } from '../../platform/app-kit/rows/KitTile.tsx';
import { KitSurface, KitSurfaceBody } from '../../platform/app-kit/surface/KitSurface.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { DiscordIcon, SlackIcon } from '../../platform/ui-kit/icon/brand.tsx';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { text } from './messages.ts';
import { channelOf, presentationOf, type SecretChannel, type SecretPresentation } from './presentation.ts';
import './secret.css';
import { SecretField } from './SecretField.tsx';
import { secretPlan } from './secretPlan.ts';

export function SecretRequestCard({ entry }: CardViewProps<SendMessageEntry>) {
  const say = useTranslate();
  const titleId = useId();
  const { label, target } = isUnknownRecord(entry.message.secretRequest) ? entry.message.secretRequest : {};
  const presentation = presentationOf(target);
  const channel = presentation && channelOf(target);
  const isProvided = entry.secretProvided === true;
  const titlebar = (
    <p className="tamb-secret__titlebar">
      <KitTile tone={presentation && !isProvided ? 'yellow' : undefined}>
        <ChannelMark channel={channel} />
      </KitTile>
      <b className="tamb-request__title">
        {channel ? visibleLineOf(channel.displayName) : say(text.secrets)}
      </b>
      {isProvided && (
        <span className="tamb-secret__saved">
          <Icon name="check-circle" size="sm" aria-hidden />
          {say(text.saved)}
        </span>
      )}
    </p>
  );
  let body: ReactNode = <RequestText>{say(text.needsNewerApp)}</RequestText>;
  if (isProvided) body = presentation && <SavedLocation presentation={presentation} />;
  else if (presentation) body = <OpenRequest {...{ entry, presentation, titleId }} />;
  return (
    <RequestEntry entry={entry} variant="question">
      <KitSurface
        surface="elevated"
        className="tamb-request tamb-secret-request-wrap"
        role="group"
        aria-labelledby={titleId}
        titlebar={titlebar}
      >
        <KitSurfaceBody>
          <h3 id={titleId} className="tamb-secret__label" dir="auto">
            {typeof label === 'string' && label ? visibleLineOf(label) : say(text.secrets)}
          </h3>
          {body}
        </KitSurfaceBody>
      </KitSurface>
    </RequestEntry>
  );
}

function ChannelMark({ channel }: { channel?: SecretChannel }) {
  if (channel?.platform === 'discord') return <DiscordIcon size={16} variant="brand" />;
  return channel?.platform === 'slack' ? <SlackIcon size={16} /> : <Icon name="key" size="sm" />;
}

interface OpenRequestProps {
  entry: SendMessageEntry;
  presentation: SecretPresentation;
  titleId: string;
}

function OpenRequest({ entry, presentation, titleId }: OpenRequestProps) {
  const say = useTranslate();
  const lineId = useId();
  const { agentId } = useTranscriptInteractions();
  const answer = useAnswer(entry, secretPlan(useClient().source));
  const savedOnBot = presentation.kind !== 'personal';
  return (
    <>
      {savedOnBot && (
        <p id={lineId} className="tamb-request__text">
          {presentation.kind === 'bot-secret'
            ? say(text.exposedAs, { varName: visibleLineOf(presentation.varName) })
            : say(text.fillsSetting, { varKey: visibleLineOf(presentation.key) })}
        </p>
      )}
      <SecretField
        // Entry ids repeat between Bots, and what was typed for one must never show in another's field.
        key={`${agentId} ${entry.id}`}
        entryId={entry.id}
        answer={answer}
        labelledBy={titleId}
        describedBy={savedOnBot ? lineId : undefined}
        isBotSecret={presentation.kind === 'bot-secret'}
      />
      <p className="tamb-request__text tamb-secret__notice">
        <Icon name="shield-check" size="xs" aria-hidden />
        {say(savedOnBot ? text.safeOnBot : text.safePersonal)}
      </p>
    </>
  );
}

function SavedLocation({ presentation }: { presentation: SecretPresentation }) {
  const say = useTranslate();
  return (
    <RequestText>
      {presentation.kind === 'bot-secret' &&
        `${say(text.isExposedAs, { name: visibleLineOf(presentation.varName) })} `}
      {presentation.kind === 'bot-plugin-variable' &&
        `${say(text.isSetting, { name: visibleLineOf(presentation.key) })} `}
      {say(text[presentation.kind])}
    </RequestText>
  );
}
