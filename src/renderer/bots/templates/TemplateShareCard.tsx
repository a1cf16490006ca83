import { useEffect, useMemo } from 'react';
import type { SendMessageEntry } from '../../../card-formats/transcriptEntry.ts';
import { shareId } from '../../../contracts/coordinator/methods/templates.ts';
import { templateShareUrl } from '../../../foundation/deeplink/templateLinks.ts';
import type { Texts } from '../../../foundation/messages/texts.ts';
import type { BotTemplate } from '../../../foundation/model/bots/botTemplate.ts';
import { positiveInteger, text as anyText } from '../../../foundation/validate/namedValidators.ts';
import { rpcObject } from '../../../foundation/validate/rpcValidator.ts';
import { RequestEntry } from '../../chat/answers/RequestEntry.tsx';
import type { CardViewProps } from '../../chat/entry-views/pieces/cardRoutes.tsx';
import { useTranscriptInteractions } from '../../chat/entry-views/pieces/TranscriptInteractions.tsx';
import { UnknownMessageRow } from '../../chat/entry-views/pieces/UnknownMessageCard.tsx';
import { TEMPLATES_AREA } from '../../client/templates/templateReads.ts';
import { useBotTemplateVersion, useIsTemplateDeleted } from '../../client/templates/useBotTemplate.ts';
import { useClient } from '../../client/useClient.tsx';
import { KitCardHeader } from '../../platform/app-kit/rows/KitCardHeader.tsx';
import { KitSurface } from '../../platform/app-kit/surface/KitSurface.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { reportOutcome } from '../../platform/errorReports.ts';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { contentsOf } from './details/contextOf.ts';
import { useTemplateDetailsDialog } from './details/useTemplateDetailsDialog.tsx';
import { text } from './messages.ts';
import { TemplateMark } from './TemplateMark.tsx';
import { TemplateShareAction } from './TemplateShareAction.tsx';
import './templates.css';
import { useTemplateShare } from './useTemplateShare.ts';

const shareMessage = rpcObject({
  shareId,
  version: positiveInteger,
  name: anyText,
  description: anyText,
  avatarShape: anyText,
  avatarColor: anyText,
});

type SharedVersion = BotTemplate & { version: number };

export function TemplateShareEntry({ entry }: CardViewProps<SendMessageEntry>) {
  const shared = useMemo(() => {
    const checked = shareMessage.check(entry.message, []);
    // The link is always made here, and never taken from the Bot.
    return checked.ok ? { ...checked.value, shareUrl: templateShareUrl(checked.value.shareId) } : null;
  }, [entry.message]);
  if (!shared) return <UnknownMessageRow entry={entry} />;
  return (
    <RequestEntry entry={entry}>
      <TemplateShareCard shared={shared} />
    </RequestEntry>
  );
}

function standingOf(
  say: Texts['say'],
  version: number,
  { published, activeVersion = 0, visibility }: BotTemplate,
) {
  if (published === undefined) return say(text.version, { version });
  if (!published || version > activeVersion) return say(text.versionDraft, { version });
  if (version < activeVersion) return say(text.versionReplaced, { version, activeVersion });
  return say(visibility === 'team' ? text.versionTeam : text.versionPublic, { version });
}

function TemplateShareCard({ shared }: { shared: SharedVersion }) {
  const texts = useTexts();
  const { say, locale } = texts;
  const { botTemplates } = useClient();
  const { agentId, viewer } = useTranscriptInteractions();
  const { shareId: id, version } = shared;
  const isOwner = viewer?.viewerIsOwner !== false;
  useEffect(() => {
    // To everybody but the owner, the backend says that a template doesn't exist.
    if (!isOwner) return;
    reportOutcome(TEMPLATES_AREA, botTemplates.verifyTemplatePresence(id, version));
    reportOutcome(TEMPLATES_AREA, botTemplates.prefetchVersion(id, version));
  }, [botTemplates, id, version, isOwner]);
  const template = useBotTemplateVersion(shared);
  const share = useTemplateShare(template);
  const isDeleted = useIsTemplateDeleted(id);
  const details = useTemplateDetailsDialog(agentId);
  // What the Bot remembers goes along, and its owner should know before publishing.
  const contents = isOwner && !isDeleted && !share.isPublished ? contentsOf(template, texts) : [];
  const open = {
    label: say(text.detailsOf, { name: template.name }),
    onOpen: () => details.open({ agentId: template.sourceAgentId ?? agentId, template: shared }),
  };
  return (
    <>
      <KitSurface
        surface="elevated"
        className="tamb-template-card"
        aria-label={say(text.template)}
        data-deleted={isDeleted || undefined}
      >
        <KitCardHeader
          media={
            <TemplateMark
              template={template}
              isCompact
              isMarkLive={share.spinSignal > 0}
              spinSignal={share.spinSignal}
            />
          }
          title={<bdi>{template.name}</bdi>}
          subtitle={isDeleted ? say(text.template) : standingOf(say, version, template)}
          {...(isOwner &&
            !isDeleted && { open, trailing: <TemplateShareAction share={share} variant="secondary" /> })}
        />
        <KitText
          as="p"
          className="tamb-template-card__description"
          level="body2"
          color="secondary"
          dir="auto"
        >
          {isDeleted ? say(text.deletedNote) : shared.description}
        </KitText>
        {contents.length > 0 && (
          <KitText as="p" level="label" color="tertiary">
            {say(text.includes, {
              parts: new Intl.ListFormat(locale, { type: 'unit', style: 'short' }).format(contents),
            })}
          </KitText>
        )}
      </KitSurface>
      {details.dialog}
    </>
  );
}
