import type { ReactNode } from 'react';
import type { Approval } from '../../../card-formats/approval.ts';
import {
  approvalSummaryText,
  readSummaryCopy,
  type SummaryCopy,
  toolActionApprovalSummary,
} from '../../../card-formats/approvalCopy.ts';
import { RequestText } from '../../chat/answers/RequestCard.tsx';
import { visibleLineOf } from '../../chat/answers/visibleText.ts';
import { WholeText } from '../../chat/answers/WholeText.tsx';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { useClient } from '../../client/useClient.tsx';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { useViewpoint } from '../../routines/useViewpoint.ts';
import { ApprovalExternalLink, webAddressOf } from './ApprovalExternalLink.tsx';
import { CallCalleeRow } from './CallCalleeRow.tsx';
import { meetingLineOf } from './meetingLine.ts';
import { RulesLinkDescription, ServerLinkDescription } from './ruleLinks.tsx';

interface ApprovalSubjectProps {
  approval: Approval;
  botName: string;
  /** Takes the command's place. */
  editor?: ReactNode;
}

const Prose = ({ children }: { children: string }) => (
  <WholeText form="prose" isInline>
    {children}
  </WholeText>
);

const Sentence = ({ children }: { children: string }) => (
  <p className="tamb-approval__prose">
    <Prose>{children}</Prose>
  </p>
);

/** All that the Bot wants to do, and why it has to ask. */
export function ApprovalSubject({ approval, botName, editor }: ApprovalSubjectProps) {
  const { summary, toolAction, reason, askingRules = [], cautionNote, command, details = [] } = approval;
  const copy = readSummaryCopy(approval.summaryCopy);
  return (
    <>
      {copy && <CopyFacts copy={copy} />}
      {toolAction && <ToolAction toolAction={toolAction} botName={botName} />}
      {summary && <Sentence>{summary}</Sentence>}
      {cautionNote && (
        <p className="tamb-approval__caution">
          <Icon name="exclamation-triangle" size="xs" aria-hidden />
          <bdi>{visibleLineOf(cautionNote)}</bdi>
        </p>
      )}
      {editor ?? (command && <WholeText form="command">{command}</WholeText>)}
      {details.length > 0 && (
        <dl className="tamb-approval__details">
          {details.map(({ label, value }, index) => (
            <div key={index}>
              <dt>{visibleLineOf(label)}</dt>
              <dd>
                <DetailValue value={value} />
              </dd>
            </div>
          ))}
        </dl>
      )}
      {reason && (
        <RequestText>
          <bdi>{visibleLineOf(reason)}</bdi>
        </RequestText>
      )}
      {askingRules.length > 0 && (
        <RequestText>
          <RulesLinkDescription effect="asked" rules={askingRules} />
        </RequestText>
      )}
    </>
  );
}

function DetailValue({ value }: { value: string }) {
  const shown = <WholeText isInline>{value}</WholeText>;
  const address = webAddressOf(value);
  return address ? <ApprovalExternalLink href={address}>{shown}</ApprovalExternalLink> : shown;
}

interface ToolActionProps {
  toolAction: NonNullable<Approval['toolAction']>;
  botName: string;
}

/** Names the connector, and leads to it where the user has one of that very name. */
function ToolAction({ toolAction, botName }: ToolActionProps) {
  const texts = useTexts();
  const { serverName, action } = toolAction;
  const server = useStoreSelector(useClient().mcp.knownServers, (state) =>
    shownValue(state)?.servers.find(({ name }) => name === serverName),
  );
  const sentence = toolActionApprovalSummary({ ...toolAction, botName }, texts);
  // An action in the Bot's own words is shown whole.
  if (!server || sentence === action) return <Sentence>{sentence}</Sentence>;
  return (
    <p className="tamb-approval__prose">
      <ServerLinkDescription
        description={sentence.replace(serverName, () => `<0>${serverName}</0>`)}
        setting={{ serverId: server.id, serverName }}
      />
    </p>
  );
}

function MeetingFacts({ params }: { params: Parameters<typeof meetingLineOf>[0] }) {
  const { referenceMs: nowMs, timeZone } = useViewpoint();
  return <Sentence>{meetingLineOf(params, useTexts(), { nowMs, timeZone })}</Sentence>;
}

function CopyFacts({ copy }: { copy: SummaryCopy }) {
  const texts = useTexts();
  if (copy.kind === 'email_inbox_claim') return <Sentence>{approvalSummaryText('', copy, texts)}</Sentence>;
  if (copy.kind === 'unrequested_meeting') return <MeetingFacts params={copy.params} />;
  return (
    <>
      {copy.params.callee && <CallCalleeRow callee={copy.params.callee} />}
      {copy.kind === 'phone_call_context' && <WholeText form="prose">{copy.params.context}</WholeText>}
      {copy.kind === 'phone_call_terms' && (
        <ul className="tamb-approval__terms">
          {copy.params.terms.map((term, index) => (
            <li key={index}>
              <Prose>{term}</Prose>
            </li>
          ))}
        </ul>
      )}
    </>
  );
}
