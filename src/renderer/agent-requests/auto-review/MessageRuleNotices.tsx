import type { SendMessageEntry } from '../../../card-formats/transcriptEntry.ts';
import { RequestText } from '../../chat/answers/RequestCard.tsx';
import { RuleNoticeList } from './RuleNotice.tsx';
import { RulesLinkDescription } from './ruleLinks.tsx';
import { autoReviewNoticesOf } from './ruleNotices.ts';

/** The rules that had to do with a message, and the way to where they can be changed. */
export function MessageRuleNotices({ message }: Pick<SendMessageEntry, 'message'>) {
  const notices = autoReviewNoticesOf(message.autoReviewNotices);
  const allowing = notices.filter(({ kind }) => kind === 'allowed').map(({ rule }) => rule);
  return (
    <>
      <RuleNoticeList notices={notices} />
      {allowing.length > 0 && (
        <RequestText>
          <RulesLinkDescription rules={allowing} />
        </RequestText>
      )}
    </>
  );
}
