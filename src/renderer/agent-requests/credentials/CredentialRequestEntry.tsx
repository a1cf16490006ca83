import {
  type AccessRequest,
  credentialRequestOf,
  credentialResolutionOf,
  type LoginRequest,
} from '../../../card-formats/credentialRequest.ts';
import type { SendMessageEntry } from '../../../card-formats/transcriptEntry.ts';
import { AnswerButton, RequestCard, RequestText } from '../../chat/answers/RequestCard.tsx';
import { RequestEntry } from '../../chat/answers/RequestEntry.tsx';
import { SettledLine } from '../../chat/answers/SettledLine.tsx';
import { SourceCard } from '../../chat/answers/SourceCard.tsx';
import { visibleLineOf } from '../../chat/answers/visibleText.ts';
import type { CardViewProps } from '../../chat/entry-views/pieces/cardRoutes.tsx';
import { useTranscriptInteractions } from '../../chat/entry-views/pieces/TranscriptInteractions.tsx';
import { UnknownMessageRow } from '../../chat/entry-views/pieces/UnknownMessageCard.tsx';
import { LoginLine } from '../../connectors/native/LoginLine.tsx';
import { siteTextOf } from '../../connectors/native/siteText.ts';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { OnePasswordRequestCard } from './OnePasswordRequestCard.tsx';
import { useLoginIdentity, useSeenLoginTitle } from './loginIdentity.ts';
import { DenyButton } from './DenyButton.tsx';
import { text } from './messages.ts';
import { useCredentialDecision } from './useCredentialDecision.ts';

/** A Bot asks for a login of the user's. */
export function CredentialRequestEntry({ entry }: CardViewProps<SendMessageEntry>) {
  const request = credentialRequestOf(entry.message);
  const answer = useCredentialDecision(entry);
  const resolution = credentialResolutionOf(entry.credentialResolution) ?? answer.sent ?? null;
  if (!request) return <UnknownMessageRow entry={entry} />;
  return (
    <RequestEntry entry={entry} variant="question" isBare={resolution !== null}>
      {resolution !== null ? (
        <SettledRequest {...{ request, resolution }} entryId={entry.id} />
      ) : request.kind === 'brokered-login' ? (
        <OnePasswordRequestCard {...{ entry, request, answer }} />
      ) : (
        <CredentialRequestCard {...{ request, answer }} />
      )}
    </RequestEntry>
  );
}

const SETTLED = {
  approved: { isDanger: false, label: text.approved },
  denied: { isDanger: true, label: text.denied },
  failed: { isDanger: true, label: text.failed },
} as const;

interface SettledRequestProps {
  entryId: string;
  request: LoginRequest | AccessRequest;
  resolution: NonNullable<ReturnType<typeof credentialResolutionOf>>;
}

function SettledRequest({ entryId, request, resolution }: SettledRequestProps) {
  const say = useTranslate();
  const { holdEntry } = useTranscriptInteractions();
  const title = useSeenLoginTitle(request);
  const isLogin = request.kind === 'browser-login';
  const site = isLogin ? request.targetSite && siteTextOf(request.targetSite) : request.labels.join(', ');
  if (resolution === 'filling') {
    const label = isLogin && request.isInVault ? text.fillingVault : text.fillingOnePassword;
    return <SettledLine outcome="waiting" label={say(label, { site: site ?? '' })} />;
  }
  const { isDanger, label } = SETTLED[resolution];
  const name = title ?? site ?? say(text.unknownLogin);
  return (
    <SourceCard
      name={visibleLineOf(name)}
      icon={<Icon name="key" size="sm" aria-hidden />}
      label={say(isLogin && request.isInVault ? text.vault : text.onePassword)}
      status={say(label)}
      isDanger={isDanger}
      detail={visibleLineOf(name)}
      onClick={() => holdEntry?.(entryId, 'unless-pinned')}
    >
      <LoginLine
        title={visibleLineOf(name)}
        detail={
          site &&
          site !== name && (
            <KitText level="label" color="tertiary" dir="auto">
              {visibleLineOf(site)}
            </KitText>
          )
        }
      />
    </SourceCard>
  );
}

interface CredentialRequestCardProps {
  request: LoginRequest;
  answer: ReturnType<typeof useCredentialDecision>;
}

/** Shows which login is meant, and where it would be used. */
function CredentialRequestCard({ request, answer }: CredentialRequestCardProps) {
  const say = useTranslate();
  const { site, title, lookup, isKnown } = useLoginIdentity(request);
  const { credentialId, connectionId, catalogRevision, addSite, purpose } = request;
  const approve = () => {
    if (site === null) return;
    void answer.answer({
      kind: 'approved',
      approval: {
        credentialId,
        connectionId,
        catalogRevision,
        targetSite: site,
        ...(addSite && { confirmedAddSite: addSite.registrableDomain }),
      },
    });
  };
  const actions = (
    <>
      <AnswerButton
        answer={answer}
        choice="approved"
        variant="primary"
        runningLabel={say(text.approving)}
        disabled={site === null}
        onAnswer={approve}
      >
        {say(text.approve)}
      </AnswerButton>
      <DenyButton answer={answer} />
    </>
  );
  return (
    <RequestCard
      icon="key"
      title={site === null ? say(text.ask) : say(text.askAt, { site: visibleLineOf(siteTextOf(site)) })}
      answer={answer}
      actions={actions}
    >
      {purpose && <RequestText>{purpose}</RequestText>}
      <LoginLine
        title={title || (isKnown ? say(text.unknownLogin) : '')}
        detail={
          <KitText
            level="label"
            color={lookup.kind === 'missing' ? 'red' : 'tertiary'}
            role={lookup.kind === 'missing' ? 'alert' : undefined}
            dir="auto"
          >
            {lookup.line}
          </KitText>
        }
      />
      {addSite && (
        <RequestText>{say(text.addsSite, { site: visibleLineOf(addSite.registrableDomain) })}</RequestText>
      )}
      <RequestText>{say(request.isInVault ? text.vaultBody : text.body)}</RequestText>
    </RequestCard>
  );
}
