import { splitMessagesSendTarget } from '../../../foundation/local-tools/sendTargets.ts';
import { RequestText } from '../../chat/answers/RequestCard.tsx';
import { visibleLineOf } from '../../chat/answers/visibleText.ts';
import { WholeText } from '../../chat/answers/WholeText.tsx';
import type { LocalToolPermissionAsk } from '../../client/entries/localToolAsk.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';

/** The name is the Bot's word for it, so the handle always stands beside it. */
export const NamedHandle = ({ name, handle }: { name?: string; handle: string }) => (
  <>
    {name && <bdi>{visibleLineOf(name)}</bdi>}
    {name && handle && ' · '}
    <WholeText isInline>{handle}</WholeText>
  </>
);

/** Exactly what the approval is recorded for. */
export function AskTarget({ ask: { action, target, recipientName } }: { ask: LocalToolPermissionAsk }) {
  const say = useTranslate();
  if (action === 'use-app')
    return (
      <p>
        <NamedHandle name={recipientName} handle={target} />
      </p>
    );
  if (action !== 'send-imessage')
    return target && <WholeText form={action === 'run-command' ? 'command' : 'code'}>{target}</WholeText>;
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
