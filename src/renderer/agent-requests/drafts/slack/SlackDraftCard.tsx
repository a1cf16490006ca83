import { draftButtons } from '../../../chat/answers/messages.ts';
import { useState } from 'react';
import { WholeText } from '../../../chat/answers/WholeText.tsx';
import { useTranscriptInteractions } from '../../../chat/entry-views/pieces/TranscriptInteractions.tsx';
import { shownTextOf } from '../../../chat/find/entryFindText.ts';
import { MarkdownProseView } from '../../../chat/markdown/MarkdownProseView.tsx';
import { draftModeOf, type PostedDraftOf } from '../../../client/entries/draftEntry.ts';
import { markdownOfSlack } from '../../../client/entries/slackMarkup.ts';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { SlackIcon } from '../../../platform/ui-kit/icon/brand.tsx';
import { DraftBodyEditor } from '../DraftBodyEditor.tsx';
import { DraftCard, DraftOutcome } from '../DraftCard.tsx';
import type { DraftCardOf } from '../DraftEntry.tsx';
import { DraftingModeControl } from '../DraftingModeControl.tsx';
import { HiddenCharacters } from '../DraftTextField.tsx';
import { useDraftSendFlight } from '../draftSendFlight.ts';
import { FieldGroup, FieldRow, UnconfirmedMark } from '../fields.tsx';
import { text as draftText } from '../messages.ts';
import { useDraftAlwaysAllow } from '../useDraftAlwaysAllow.tsx';
import { useDraftBody } from '../useDraftBody.ts';
import { text } from './messages.ts';
import { slackLinksOf } from './slackLinks.ts';
import { slackSendOf } from './slackSend.ts';

export function SlackDraftCard({ entry, posted }: DraftCardOf<'slack-draft'>) {
  const say = useTranslate();
  const { agentId } = useTranscriptInteractions();
  const flight = useDraftSendFlight(entry);
  const { edited, revision } = useDraftBody(entry, flight);
  // A revision's marks need the editor. It stays when they fade, for the user may be in it by then.
  const [view, setView] = useState<'preview' | 'marks' | 'editor'>(revision ? 'marks' : 'preview');
  const connector = { name: say(text.slack), interrupted: text.interrupted };
  // An unconfirmed name could mean any channel.
  const { target } = posted.draft;
  const rule = posted.verified?.conversationId ? say(draftText.slackRule, { target }) : null;
  const alwaysAllow = useDraftAlwaysAllow(entry, rule, flight.canAct);
  const fields = <SlackFields posted={posted} />;
  if (draftModeOf(entry) === 'settled')
    return (
      <DraftOutcome {...{ entry, connector, fields }} detail={posted.draft.target} body={posted.draft.body} />
    );

  const body = edited.body ?? posted.draft.body;
  const send = slackSendOf(posted, body);
  const isPreview = view === 'preview';
  const markdown = markdownOfSlack(body, posted.verified?.names);
  const toggle = flight.canAct && (
    <Button variant="ghost" size="sm" onClick={() => setView(isPreview ? 'editor' : 'preview')}>
      {say(isPreview ? text.edit : text.preview)}
    </Button>
  );
  return (
    <DraftCard
      {...{ entry, flight, connector, fields, alwaysAllow }}
      icon={<SlackIcon variant="brand" size={14} />}
      title={connector.name}
      detail={toggle}
      control={<DraftingModeControl agentId={agentId} />}
      sendLabel={say(draftButtons.sendMessage)}
      prepareSend={send && (() => send)}
    >
      {isPreview ? (
        <>
          <div
            role="group"
            aria-label={say(draftText.message)}
            dir="auto"
            data-find-field={shownTextOf(markdown)}
          >
            <MarkdownProseView content={markdown} promoteStandaloneLinks={false} />
          </div>
          <HiddenCharacters of={body} />
        </>
      ) : (
        <DraftBodyEditor
          body={body}
          isEditable={flight.canAct}
          revision={revision}
          autoFocus={view === 'editor'}
          onEdit={edited.recordBody}
        />
      )}
    </DraftCard>
  );
}

function SlackFields({ posted }: { posted: PostedDraftOf<'slack-draft'> }) {
  const say = useTranslate();
  const { draft, verified } = posted;
  const links = slackLinksOf(posted);
  const rows = [
    {
      label: text.workspace,
      value: verified?.workspace ?? draft.workspace,
      confirmed: verified?.workspace,
      href: links.workspaceUrl,
    },
    {
      label: draftText.to,
      value: draft.target,
      confirmed: verified?.conversationId,
      href: links.conversationUrl,
    },
    {
      label: text.thread,
      value: verified?.thread ?? draft.thread,
      confirmed: verified?.thread,
      href: links.threadUrl,
    },
  ];
  return (
    <FieldGroup>
      {rows.map(({ label, value, confirmed, href }) =>
        value === undefined ? null : (
          <FieldRow key={label} label={say(label)} href={confirmed ? href : undefined}>
            <WholeText form="prose" isInline>
              {value}
            </WholeText>
            {!confirmed && <UnconfirmedMark />}
          </FieldRow>
        ),
      )}
    </FieldGroup>
  );
}
