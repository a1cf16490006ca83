import { useRef } from 'react';
import { zellPostUrlOf } from '../../../../foundation/model/links/zellLinks.ts';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { CopyTextButton } from '../../../platform/app-kit/buttons/copyButtons.tsx';
import { KitTile } from '../../../platform/app-kit/rows/KitTile.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { usePressGuard } from '../../../../foundation/page/pressGuard.ts';
import type { CardMode, CardPosition } from '../cardKind.ts';
import type { ZellDraft, ZellDraftView } from './zellFacts.ts';
import { ZellLogoMark } from '../images/ZellMarks.tsx';
import { CardFooter, CardFrame, CardHeader, CardSection } from '../kit/CardFrame.tsx';
import { CardLinkButton } from '../kit/CardLinkButton.tsx';
import { CardStatusBadge } from '../kit/CardParts.tsx';
import { CardRow, CardRows } from '../kit/CardRows.tsx';
import { DISCARD_PROMPT, draftLabelsOf, zellResolvedDraftText, zellSendPrompt } from './draftTexts.ts';
import { text } from './messages.ts';
import { useZellDraftActions, type ZellDraftActions } from './useZellDraftActions.ts';
import { ZellMediaGrid, ZellQuotedPost } from './ZellPost.tsx';
import { ZellHandle } from './ZellUser.tsx';

const DraftMark = ({ draft }: { draft: ZellDraft }) =>
  draft.type === 'chat' ? (
    <KitTile icon="chat-bubble" />
  ) : (
    <KitTile>
      <ZellLogoMark sizePx={12} />
    </KitTile>
  );

export function ZellDraftCard({ draft, at, mode }: { draft: ZellDraft; at: CardPosition; mode: CardMode }) {
  const say = useTranslate();
  const words = useRef<HTMLParagraphElement>(null);
  const actions = useZellDraftActions(at, mode);
  const { removedMedia, recordRemovedMedia } = actions;
  const labels = draftLabelsOf(draft, say);
  const removePhoto =
    recordRemovedMedia &&
    ((url: string) => {
      // The button that has the focus is about to go away.
      words.current?.focus();
      recordRemovedMedia([...removedMedia, url]);
    });
  return (
    <CardFrame className="tamb-zell-draft" label={labels.title} data-zell-card="draft">
      <ZellDraftHeader draft={draft} title={labels.title} />
      <CardSection>
        {draft.type === 'reply' && <ZellQuotedPost post={draft.replyTo} />}
        {/* It scrolls and is never cut: the user answers for all of it. */}
        <p ref={words} className="tamb-zell-text" data-as="draft" dir="auto" tabIndex={0}>
          {draft.text.trim()}
        </p>
        <ZellMediaGrid
          media={draft.media?.filter(({ url }) => !removedMedia.includes(url))}
          onRemove={removePhoto}
        />
      </CardSection>
      <ZellDraftActionBar
        actions={actions}
        sentLabel={labels.sent}
        sendLabel={labels.send}
        sendPrompt={zellSendPrompt(draft, removedMedia)}
        about={[draft, removedMedia]}
      />
    </CardFrame>
  );
}

function ZellDraftHeader({ draft, title }: { draft: ZellDraft; title: string }) {
  const say = useTranslate();
  return (
    <CardHeader
      leading={<DraftMark draft={draft} />}
      title={title}
      subtitle={draft.author && <ZellHandle user={draft.author} />}
      trailing={<CopyTextButton text={draft.text} label={say(text.copyDraft)} />}
    />
  );
}

interface ZellDraftActionBarProps {
  actions: ZellDraftActions;
  sentLabel: string;
  sendLabel: string;
  sendPrompt: string;
  /** All that is sent. */
  about: unknown;
}

function ZellDraftActionBar({ actions, sentLabel, sendLabel, sendPrompt, about }: ZellDraftActionBarProps) {
  const say = useTranslate();
  const { answer, outcome } = actions;
  const { ref, accepts } = usePressGuard({ about });
  // The Bot has shown something newer since, which says enough.
  if (outcome === 'superseded') return null;
  return (
    <CardFooter>
      {outcome ? (
        <CardStatusBadge
          status={
            outcome === 'sent'
              ? { kind: 'success', label: sentLabel }
              : { kind: 'muted', label: say(text.discarded) }
          }
        />
      ) : (
        <>
          <Button
            ref={ref}
            variant="primary"
            disabled={!answer}
            onClick={(event) => accepts(event) && answer?.(sendPrompt)}
          >
            {sendLabel}
          </Button>
          <Button disabled={!answer} onClick={() => answer?.(DISCARD_PROMPT)}>
            {say(text.discard)}
          </Button>
        </>
      )}
    </CardFooter>
  );
}

export function ZellResolvedDraft({ view }: { view: ZellDraftView }) {
  const say = useTranslate();
  const { draft, state, sentPostId } = view;
  const summary = zellResolvedDraftText(view, say);
  const url =
    state === 'sent' && sentPostId && draft.author && zellPostUrlOf(draft.author.username, sentPostId);
  return (
    <CardFrame label={summary} data-zell-card="resolved-draft">
      <CardRows>
        <CardRow
          leading={state === 'sent' ? <KitTile icon="check" tone="success" /> : <DraftMark draft={draft} />}
          title={summary}
          trailing={url && <CardLinkButton url={url}>{say(text.viewOnZell)}</CardLinkButton>}
        />
      </CardRows>
    </CardFrame>
  );
}
