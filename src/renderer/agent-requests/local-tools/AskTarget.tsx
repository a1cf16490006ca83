import type { CommandPlace } from '../../../foundation/local-tools/approvals.ts';
import { splitMessagesSendTarget } from '../../../foundation/local-tools/sendTargets.ts';
import { RequestText } from '../../chat/answers/RequestCard.tsx';
import { visibleLineOf } from '../../chat/answers/visibleText.ts';
import { WholeText } from '../../chat/answers/WholeText.tsx';
import type { LocalToolPermissionAsk } from '../../client/entries/localToolAsk.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';

/** The name is the Bot's word for it, so the handle is always shown beside it. */
export const NamedHandle = ({ name, handle }: { name?: string; handle: string }) => (
  <>
    {name && <bdi>{visibleLineOf(name)}</bdi>}
    {name && handle && ' · '}
    <WholeText isInline>{handle}</WholeText>
  </>
);

function CommandPlaceText({ workingDirectory, isConfined }: CommandPlace) {
  const say = useTranslate();
  return (
    <>
      <RequestText>
        {workingDirectory === undefined ? (
          say(text.inAnyFolder)
        ) : (
          <>
            {say(text.inFolder)} <WholeText isInline>{workingDirectory}</WholeText>
          </>
        )}
      </RequestText>
      {isConfined !== undefined && (
        <RequestText>{say(isConfined ? text.confined : text.unconfined)}</RequestText>
      )}
    </>
  );
}

/** Exactly what the approval is recorded for. */
export function AskTarget({ ask }: { ask: LocalToolPermissionAsk }) {
  const say = useTranslate();
  const { action, target, recipientName } = ask;
  if (action === 'use-app')
    return (
      <p>
        <NamedHandle name={recipientName} handle={target} />
      </p>
    );
  if (action === 'run-command')
    return (
      <>
        {target && <WholeText form="command">{target}</WholeText>}
        <CommandPlaceText {...ask} />
      </>
    );
  if (action !== 'send-imessage') return target && <WholeText form="code">{target}</WholeText>;
  const message = splitMessagesSendTarget(target);
  return (
    <>
      <RequestText>
        {say(text.to)} <NamedHandle name={recipientName} handle={message.recipient} />
      </RequestText>
      {message.text && <WholeText form="prose">{message.text}</WholeText>}
    </>
  );
}
