import { joinPhrasePieces } from '../../../../foundation/messages/joinPhrasePieces.ts';
import { useId, useState } from 'react';
import {
  MAX_RULE_LENGTH,
  MAX_RULES_PER_LIST,
} from '../../../../foundation/model/settings/autoReviewRules.ts';
import { saveReviewInstructions } from '../../../agent-requests/auto-review/saveRuleChange.ts';
import { useAction } from '../../../client/actions/useAction.ts';
import { useTypedForm } from '../../../client/answers/useTypedForm.ts';
import { useClient } from '../../../client/useClient.tsx';
import { placeCaretAtEnd } from '../../../platform/behaviours/placeCaretAtEnd.ts';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { SegmentedControl } from '../../../platform/ui-kit/choices/SegmentedControl.tsx';
import { text } from './messages.ts';
import { type PlacedRule, upsertAutoReviewRule } from './upsertRule.ts';
import { isComposingKey } from '../../../platform/input/composingKey.ts';

type Problem = 'empty' | 'too_long' | 'duplicate' | 'full' | 'missing' | 'failed';

interface RuleEditorProps {
  /** Null for a new rule. */
  editing: PlacedRule | null;
  onClose(): void;
}

export function RuleEditor({ editing, onClose }: RuleEditorProps) {
  const { say, locale } = useTexts();
  const hintId = useId();
  const { autoReviewInstructions } = useClient();
  const [rule, setRule, forget] = useTypedForm<PlacedRule>(
    `auto-review-rule:${editing ? `${editing.effect}:${editing.text}` : ''}`,
    editing ?? { text: '', effect: 'ask_first' },
  );
  const [problem, setProblem] = useState<Problem | null>(null);
  const discard = () => {
    forget();
    onClose();
  };
  const saving = useAction(async () => {
    const outcome = await saveReviewInstructions(
      autoReviewInstructions,
      (fresh) => {
        const changed = upsertAutoReviewRule(fresh, rule, editing);
        return changed === 'unchanged' ? fresh : changed;
      },
      { surface: 'settings', textSource: 'user_typed' },
    );
    if (outcome === 'saved') discard();
    else setProblem(outcome);
  });
  const change = (next: Partial<PlacedRule>) => {
    setRule({ ...rule, ...next });
    setProblem(null);
  };
  const save = () => saving.dispatch();
  return (
    <form
      className="tamb-auto-review-editor"
      onSubmit={(event) => {
        event.preventDefault();
        save();
      }}
      onKeyDown={(event) => {
        if (event.key !== 'Escape' || isComposingKey(event.nativeEvent)) return;
        // Only the next Escape closes the settings.
        event.stopPropagation();
        if (!saving.isPending) onClose();
      }}
    >
      <textarea
        ref={placeCaretAtEnd}
        autoFocus
        className="tamb-kit-input"
        rows={2}
        aria-label={say(text.ruleText)}
        aria-invalid={problem ? true : undefined}
        aria-describedby={hintId}
        placeholder={say(text.placeholder)}
        maxLength={MAX_RULE_LENGTH}
        value={rule.text}
        readOnly={saving.isPending}
        onChange={({ target }) => change({ text: target.value })}
        onKeyDown={(event) => {
          if (event.key !== 'Enter' || event.shiftKey || isComposingKey(event.nativeEvent)) return;
          event.preventDefault();
          save();
        }}
      />
      <SegmentedControl
        aria-label={editing ? say(text.behaviorOf, { 0: editing.text }) : say(text.behavior)}
        value={rule.effect}
        onValueChange={(effect) => change({ effect })}
      >
        <SegmentedControl.Item value="ask_first">{say(text.ask_first)}</SegmentedControl.Item>
        <SegmentedControl.Item value="allow">{say(text.allow)}</SegmentedControl.Item>
      </SegmentedControl>
      <p id={hintId} role={problem ? 'alert' : undefined}>
        {problem
          ? say(text[problem])
          : joinPhrasePieces(locale, [
              say(text[`${rule.effect}Hint`]),
              `(${say(text.mostRules, { 0: MAX_RULES_PER_LIST })})`,
            ])}
      </p>
      <div>
        <Button type="submit" variant="primary" isPending={saving.isPending}>
          {say(text.saveRule)}
        </Button>
        <Button variant="ghost" disabled={saving.isPending} onClick={discard}>
          {say(text.cancel)}
        </Button>
      </div>
    </form>
  );
}
