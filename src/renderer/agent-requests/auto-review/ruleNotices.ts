import { choice, text } from '../../../foundation/validate/namedValidators.ts';
import { type Checked, rpcObject, rpcOptional } from '../../../foundation/validate/rpcValidator.ts';

const notice = rpcObject({
  kind: choice('allowed', 'granted', 'changed'),
  rule: rpcObject({ text, source: choice('user', 'team') }),
  /** The earlier text of a changed rule. */
  replaces: rpcOptional(text),
});

export type AutoReviewNotice = Checked<typeof notice>;
export type NoticedRule = AutoReviewNotice['rule'];

/** Reads the notices of a message, and leaves out those that can't be read. */
export const autoReviewNoticesOf = (list: unknown): AutoReviewNotice[] =>
  (Array.isArray(list) ? list : []).flatMap((item) => {
    const checked = notice.check(item, []);
    return checked.ok ? [checked.value] : [];
  });
