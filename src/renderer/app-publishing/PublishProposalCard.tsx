import { useEffect, useState } from 'react';
import type { AppVisibility, PublishProposal } from '../../contracts/coordinator/cloudAgents.ts';
import { AnswerNote, keepFocusInRow } from '../chat/answers/RequestCard.tsx';
import { usePressGuard } from '../../foundation/page/pressGuard.ts';
import { useTypedForm } from '../client/answers/useTypedForm.ts';
import { isReviewOrPublishRunning } from '../client/cloud-agents/publishedApps.ts';
import { useClient } from '../client/useClient.tsx';
import { KitField } from '../platform/app-kit/fields/KitField.tsx';
import { KitInput } from '../platform/app-kit/fields/KitInput.tsx';
import { KitSelect } from '../platform/app-kit/fields/KitSelect.tsx';
import { KitSurface } from '../platform/app-kit/surface/KitSurface.tsx';
import { useTexts, useTranslate } from '../platform/messages/useTranslate.ts';
import { Button } from '../platform/ui-kit/buttons/Button.tsx';
import { Icon } from '../platform/ui-kit/icon/Icon.tsx';
import { text } from './messages.ts';
import {
  ChangesLine,
  DatabaseNote,
  HostRow,
  PreviewFrame,
  QuietAction,
  ReviewActions,
  StepList,
  StoppedReviewLine,
} from './parts.tsx';
import { PublishedAppMark } from './PublishedAppMark.tsx';
import { decisionNoteOf, statusLabelOf, visibilityLabelOf } from './publishStatus.ts';
import { isLocked, type ProposalEdits, useDecision } from './useDecision.ts';
import { usePreviewImage } from './usePreviewImage.ts';
import { useUnpublishConfirm } from './useUnpublishConfirm.ts';

interface PublishProposalCardProps {
  proposal: PublishProposal;
  mayUnpublish?: boolean;
}

/** An app that a coding run has built, starting with the question whether to publish it. */
export function PublishProposalCard({ proposal, mayUnpublish = true }: PublishProposalCardProps) {
  const say = useTranslate();
  const { id, status, slug, visibility } = proposal;
  const [edits, setEdits, forget] = useTypedForm<ProposalEdits>(`publish-proposal:${id}`, {
    slug,
    visibility,
  });
  useEffect(() => {
    if (status === 'published' || status === 'dismissed') forget();
  }, [status, forget]);
  return (
    <KitSurface
      surface="elevated"
      className="tamb-publish"
      aria-label={say(text.publishApp, { name: slug })}
      data-publish-status={status}
    >
      {status === 'pending' ? (
        <OpenProposal {...{ proposal, edits, setEdits }} />
      ) : (
        <DecidedProposal {...{ proposal, mayUnpublish }} />
      )}
    </KitSurface>
  );
}

const openTexts: Record<AppVisibility, keyof typeof text> = {
  private: 'private',
  team: 'team',
  public: 'public',
};

interface OpenProposalProps {
  proposal: PublishProposal;
  edits: ProposalEdits;
  setEdits(edits: ProposalEdits): void;
}

function OpenProposal({ proposal, edits, setEdits }: OpenProposalProps) {
  const say = useTranslate();
  const image = usePreviewImage(proposal);
  const { slug, review } = proposal;
  const { submission, canAct, publish, dismiss } = useDecision(proposal, edits);
  const { ref, accepts } = usePressGuard({ about: proposal });
  const isPublishing = submission.kind === 'submitting' && submission.action === 'publish';
  const failure = submission.kind === 'failed' ? submission : null;
  const note = failure && failure.refusedName === undefined && <AnswerNote>{failure.note}</AnswerNote>;
  const then = (act: () => void) => () => {
    keepFocusInRow(document.activeElement);
    act();
  };

  if (review?.state === 'blocked' || review?.state === 'failed')
    return (
      <>
        <ReviewActions
          review={review}
          disabled={!canAct}
          isRetrying={isPublishing}
          onDismiss={then(dismiss)}
          onRetry={publish}
        />
        {note && <div className="tamb-publish__note">{note}</div>}
      </>
    );
  return (
    <form onSubmit={(event) => event.preventDefault()}>
      <PreviewFrame image={image} title={slug} />
      <div className="tamb-publish__facts">
        <b>
          <bdi>{edits.slug || slug}</bdi>
        </b>
        <small>
          {say(text[openTexts[edits.visibility]])} <DatabaseNote proposal={proposal} />
        </small>
        {!isLocked(proposal) && (
          <ProposalFields
            edits={edits}
            isChanged={edits.slug !== slug || edits.visibility !== proposal.visibility}
            nameError={failure && failure.refusedName === edits.slug ? failure.note : undefined}
            disabled={!canAct}
            onChange={setEdits}
          />
        )}
        {note}
      </div>
      <div className="tamb-publish__actions">
        <Button
          ref={ref}
          type="submit"
          variant="primary"
          disabled={!canAct}
          isPending={isPublishing}
          onClick={(event) => accepts(event) && publish()}
        >
          {say(text.publish)}
        </Button>
        <Button
          variant="ghost"
          disabled={!canAct}
          data-testid="cloud-agent-publish-not-now"
          onClick={then(dismiss)}
        >
          {say(text.notNow)}
        </Button>
      </div>
    </form>
  );
}

const VISIBILITIES: readonly AppVisibility[] = ['private', 'team', 'public'];

interface ProposalFieldsProps {
  edits: ProposalEdits;
  isChanged: boolean;
  nameError: string | undefined;
  disabled: boolean;
  onChange(edits: ProposalEdits): void;
}

/** Most people take the app as it is proposed, so these stay folded. */
function ProposalFields({ edits, isChanged, nameError, disabled, onChange }: ProposalFieldsProps) {
  const say = useTranslate();
  const [isOpen, setOpen] = useState(isChanged);
  return (
    <details
      className="tamb-publish__edits"
      open={isOpen || nameError !== undefined}
      onToggle={({ currentTarget }) => setOpen(currentTarget.open)}
    >
      <summary>
        {say(text.change)}
        <Icon name="chevron-down" size="xs" aria-hidden />
      </summary>
      <KitField label={say(text.name)} error={nameError}>
        {(control) => (
          <KitInput
            {...control}
            value={edits.slug}
            // It keeps the focus, or a name that is refused would be corrected in the prompt.
            readOnly={disabled}
            spellCheck={false}
            onChange={(event) => onChange({ ...edits, slug: event.target.value })}
          />
        )}
      </KitField>
      <KitField label={say(text.access)}>
        {({ id }) => (
          <KitSelect
            id={id}
            value={edits.visibility}
            disabled={disabled}
            options={VISIBILITIES.map((value) => ({ value, label: say(visibilityLabelOf(value)) }))}
            onValueChange={(visibility) => visibility && onChange({ ...edits, visibility })}
          />
        )}
      </KitField>
    </details>
  );
}

function DecidedProposal({ proposal, mayUnpublish }: Required<PublishProposalCardProps>) {
  const texts = useTexts();
  const { say } = texts;
  const { publish } = useClient().cloudAgents;
  const { bcId, slug, url, status, publish: progress = {} } = proposal;
  const label = statusLabelOf(proposal, texts);
  const note = decisionNoteOf(proposal, texts);
  const isUnpublished = progress.unpublished === true;
  const isLive = status === 'published' && !isUnpublished && progress.step === 'ready';
  const askToUnpublish = useUnpublishConfirm({ proposal, unpublishApp: () => publish.unpublish(bcId, slug) });
  return (
    <>
      <div className="tamb-publish__facts">
        <b>
          {isLive && <PublishedAppMark />}
          <bdi>{slug}</bdi>
        </b>
        {label && !isUnpublished && (
          <small role="status" data-kind={label.kind}>
            {label.label}
          </small>
        )}
        {url && status === 'published' && !isUnpublished && <HostRow url={url} isLive={isLive} />}
        {isUnpublished && <StoppedReviewLine stoppedReview={proposal.stoppedReview} />}
        {isUnpublished && <small>{say(text.linkStopped)}</small>}
        {isLive && <ChangesLine hasNewChanges={proposal.hasNewChanges ?? false} />}
        {note && <small>{note}</small>}
      </div>
      {isReviewOrPublishRunning(proposal) && <StepList proposal={proposal} />}
      {isLive && mayUnpublish && (
        <div className="tamb-publish__actions">
          <QuietAction
            label={say(text.unpublish)}
            onClick={() => {
              keepFocusInRow(document.activeElement);
              askToUnpublish();
            }}
          />
        </div>
      )}
    </>
  );
}
