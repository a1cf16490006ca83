import { useEffect } from 'react';
import type { SendMessageEntry } from '../../../card-formats/transcriptEntry.ts';
import { MAX_RULE_LENGTH } from '../../../foundation/model/settings/autoReviewRules.ts';
import { useCardAlwaysAllow } from '../../chat/answers/useCardAlwaysAllow.ts';
import { useTranscriptInteractions } from '../../chat/entry-views/pieces/TranscriptInteractions.tsx';
import { useShowToast } from '../../client/notices/Toasts.tsx';
import { useClient } from '../../client/useClient.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import '../auto-review/approval.css';
import { Choice } from '../auto-review/Choice.tsx';
import { text as ruleText } from '../auto-review/messages.ts';
import { AutoReviewRuleChangeText } from '../auto-review/RuleChangeText.tsx';
import { saveAutoReviewRuleChange } from '../auto-review/saveRuleChange.ts';
import { useAreRulesInUse } from '../auto-review/useAreRulesInUse.ts';

/**
 * Lets messages to the same recipients go without asking from then on. The rule is saved only once this one was sent.
 * Null where no rule can be offered.
 */
export function useDraftAlwaysAllow(entry: SendMessageEntry, rule: string | null, canAct: boolean) {
  const say = useTranslate();
  const showToast = useShowToast();
  const { autoReviewInstructions, accountScope } = useClient();
  const { agentId } = useTranscriptInteractions();
  const { isAlwaysAllowChosen, alwaysAllowedRule, chooseAlwaysAllow, forgetAlwaysAllow } = useCardAlwaysAllow(
    { agentId, entryId: entry.id },
  );
  // The Bot, or the user, may have changed whom the draft goes to since.
  const isOutdated = isAlwaysAllowChosen && alwaysAllowedRule !== rule;
  useEffect(() => {
    if (isOutdated) forgetAlwaysAllow();
  });
  const areRulesInUse = useAreRulesInUse();
  const isChosen = areRulesInUse === true && isAlwaysAllowChosen && !isOutdated;
  if (areRulesInUse === false || !rule || rule.length > MAX_RULE_LENGTH) return null;

  const change = { kind: 'add', effect: 'allow', text: rule } as const;
  async function save() {
    const save = { surface: 'draft_card', textSource: 'recipients_rule' } as const;
    const outcome = await saveAutoReviewRuleChange(autoReviewInstructions, change, save);
    if (outcome === 'saved') forgetAlwaysAllow();
    else showToast({ kind: 'error', text: say(ruleText.ruleNotSaved) });
  }
  return {
    choice: (
      <Choice
        checked={isChosen}
        // Shown from the start: if it appeared later, it would catch a press meant for Send.
        disabled={!canAct || !areRulesInUse}
        aria-busy={areRulesInUse === undefined || undefined}
        onCheckedChange={(isOn) => (isOn ? chooseAlwaysAllow(rule) : forgetAlwaysAllow())}
      >
        {say(ruleText.alwaysAllowChoice)}
        <small>
          <AutoReviewRuleChangeText change={change} />
        </small>
      </Choice>
    ),
    /** Called as the draft is sent, with what is chosen by then. */
    saveOnceSent: isChosen
      ? (sent: Promise<boolean>) => {
          const account = accountScope();
          void sent.then((hasLanded) => (hasLanded && !account.aborted ? save() : undefined));
        }
      : undefined,
  };
}
