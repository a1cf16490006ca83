import { joinPhrasePieces } from '../../../../foundation/messages/joinPhrasePieces.ts';
import type { Texts } from '../../../../foundation/messages/texts.ts';
import { useEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import type { ReviewInstructions } from '../../../../contracts/host/desktopSettings.ts';
import type { ReviewRules, TeamMemberPolicy } from '../../../../contracts/host/teams.ts';
import { shownValue } from '../../../../foundation/resources/readState.ts';
import {
  saveAutoReviewRuleChange,
  saveReviewInstructions,
} from '../../../agent-requests/auto-review/saveRuleChange.ts';
import { useAction } from '../../../client/actions/useAction.ts';
import { useStoreRead } from '../../../client/reads/useStoreRead.ts';
import { useClient } from '../../../client/useClient.tsx';
import { confirmDialog } from '../../../platform/app-kit/dialog/ask.ts';
import { KitSelect } from '../../../platform/app-kit/fields/KitSelect.tsx';
import { KitSwitch } from '../../../platform/app-kit/fields/KitSwitch.tsx';
import { KitMenu } from '../../../platform/app-kit/floating/KitMenu.tsx';
import { useTexts, useTranslate } from '../../../platform/messages/useTranslate.ts';
import { useStore } from '../../../platform/stores/useStoreSelector.ts';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { IconButton } from '../../../platform/ui-kit/buttons/IconButton.tsx';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import { SettingLine } from '../../../settings-rows/SettingLine.tsx';
import { SettingsSection } from '../../../settings-rows/SettingsSection.tsx';
import { AppPermissionsCard } from './AppPermissionsCard.tsx';
import './autoReview.css';
import { text } from './messages.ts';
import { RuleEditor } from './RuleEditor.tsx';
import { AutoReviewRuleRow } from './ruleText.tsx';
import type { PlacedRule } from './upsertRule.ts';

const rulesRead = { name: 'auto-review', copy: text.unread };
const fromHere = { surface: 'settings' } as const;

/** What Bots may do without asking. */
export function AutoReviewSection() {
  const { autoReviewInstructions: store, teamPolicy } = useClient();
  useEffect(() => {
    void store.load();
    void teamPolicy.load();
  }, [store, teamPolicy]);
  const read = useStoreRead(rulesRead, store.snapshots, () => void store.refresh());
  const policy = shownValue(useStore(teamPolicy.snapshots));
  return (
    <SettingsSection anchorId="auto-review">
      {read.row({
        value: (instructions) => (
          <>
            <AutoReviewSwitch instructions={instructions} policy={policy} />
            <AppPermissionsCard />
            <CustomRules instructions={instructions} policy={policy} />
          </>
        ),
      })}
    </SettingsSection>
  );
}

interface PartProps {
  instructions: ReviewInstructions;
  /** Absent until it has been read. */
  policy: TeamMemberPolicy | undefined;
}

/** Changes what is given and leaves the rest as it is by now, perhaps by another window. */
function useInstructionsChange() {
  const { autoReviewInstructions } = useClient();
  return useAction(async (change: Partial<ReviewInstructions>) => {
    const outcome = await saveReviewInstructions(
      autoReviewInstructions,
      (fresh) => ({ ...fresh, ...change }),
      fromHere,
    );
    if (outcome === 'failed') throw new Error('The auto-review settings were not saved.');
  });
}

function AutoReviewSwitch({ instructions, policy }: PartProps) {
  const texts = useTexts();
  const { say } = texts;
  const saving = useInstructionsChange();
  const isEnforced = policy?.autoReviewTeamEnforced === true;
  const [pending] = saving.pendingArgs ?? [];
  const isOn = isEnforced || (pending?.isEnabled ?? instructions.isEnabled);
  const mode = pending?.approvalMode ?? instructions.approvalMode ?? 'auto_review';
  const change = async (next: Partial<ReviewInstructions>) => {
    const { isEnabled, approvalMode } = { isEnabled: isOn, approvalMode: mode, ...next };
    // The switch promises safety, but may bring back a choice of long ago that allowed everything.
    const isSure =
      !isEnabled ||
      approvalMode !== 'run_everything' ||
      (await confirmDialog({
        title: say(text.runEverythingTitle),
        warning: say(text.runEverythingWarning),
        confirmLabel: say(text.runEverything),
        destructive: true,
        initialFocus: 'cancel',
      }));
    if (isSure) saving.dispatch(next);
  };
  return (
    <>
      <SettingLine
        label={say(text.switch)}
        description={isEnforced ? say(text.enforced) : noteOf(policy, texts, isOn)}
        failure={saving.failure !== null && say(text.notSaved)}
      >
        <KitSwitch
          label={say(text.switch)}
          isChecked={isOn}
          isDisabled={isEnforced || saving.isPending}
          onToggle={(isEnabled) => void change({ isEnabled })}
        />
      </SettingLine>
      {isOn && !isEnforced && (
        <SettingLine label={say(text.approvals)} description={say(text[`${mode}Detail`])}>
          <KitSelect
            ariaLabel={say(text.approvals)}
            value={mode}
            readOnly={saving.isPending}
            options={MODES.map((value) => ({ value, label: say(text[value]) }))}
            onValueChange={(chosen) => chosen && chosen !== mode && void change({ approvalMode: chosen })}
          />
        </SettingLine>
      )}
    </>
  );
}

const MODES = ['auto_review', 'read_only', 'run_everything'] as const;

function noteOf(policy: TeamMemberPolicy | undefined, { say, locale }: Texts, isOn: boolean) {
  const inEffect = policy?.autoReviewRulesInEffect.kind;
  if (!isOn)
    return joinPhrasePieces(locale, [
      say(text.offMeans),
      say(inEffect === 'replaces' ? text.teamReplaces : text.whileOff),
    ]);
  if (inEffect === 'replaces') return say(text.teamReplaces);
  return say(inEffect === 'adds' ? text.teamAdds : text.ownOnly);
}

const placed = ({ allowInstructions, blockInstructions }: ReviewRules): PlacedRule[] => [
  ...allowInstructions.map((rule) => ({ text: rule, effect: 'allow' as const })),
  ...blockInstructions.map((rule) => ({ text: rule, effect: 'ask_first' as const })),
];

function teamRulesOf(policy: TeamMemberPolicy | undefined): PlacedRule[] {
  const inEffect = policy?.autoReviewRulesInEffect;
  if (!inEffect || inEffect.kind === 'none') return [];
  return placed('rules' in inEffect ? inEffect.rules : policy.autoReviewTeamRules);
}

const isSame = (one: PlacedRule, other: PlacedRule | null) =>
  one.text === other?.text && one.effect === other.effect;

function CustomRules({ instructions, policy }: PartProps) {
  const say = useTranslate();
  const addButton = useRef<HTMLButtonElement>(null);
  const [editor, setEditor] = useState<{ editing: PlacedRule | null } | null>(null);
  const teamRules = teamRulesOf(policy);
  const ownRules = placed(instructions);
  const close = () => {
    // A disabled button takes no focus.
    flushSync(() => setEditor(null));
    addButton.current?.focus();
  };
  const form = editor && <RuleEditor editing={editor.editing} onClose={close} />;
  const isListed = editor?.editing && ownRules.some((rule) => isSame(rule, editor.editing));
  return (
    <div className="tamb-auto-review-rules">
      <header>
        <h3>{say(text.customRules)}</h3>
        <Button
          ref={addButton}
          size="sm"
          leadingIcon="plus"
          disabled={editor?.editing === null}
          onClick={() => setEditor({ editing: null })}
        >
          {say(text.addRule)}
        </Button>
      </header>
      {form && !isListed && form}
      {ownRules.length + teamRules.length > 0 && (
        <div role="table" aria-label={say(text.customRules)}>
          {ownRules.map((rule) =>
            isSame(rule, editor?.editing ?? null) ? (
              <div key={`${rule.effect} ${rule.text}`} role="row">
                <div role="cell">{form}</div>
              </div>
            ) : (
              <AutoReviewRuleRow
                key={`${rule.effect} ${rule.text}`}
                text={rule.text}
                behaviorLabel={say(text[rule.effect])}
                actions={
                  <RuleActions
                    rule={rule}
                    onEdit={() => setEditor({ editing: rule })}
                    onFocusLost={() => addButton.current?.focus({ preventScroll: true })}
                  />
                }
              />
            ),
          )}
          {teamRules.map((rule) => (
            <AutoReviewRuleRow
              key={`team ${rule.effect} ${rule.text}`}
              text={rule.text}
              behaviorLabel={say(text[rule.effect])}
              actions={<Icon name="lock" size="sm" aria-label={say(text.teamRule)} />}
              locked
            />
          ))}
        </div>
      )}
    </div>
  );
}

interface RuleActionsProps {
  rule: PlacedRule;
  onEdit(): void;
  /** The rule goes, and with it the button that had the focus. */
  onFocusLost(): void;
}

function RuleActions({ rule, onEdit, onFocusLost }: RuleActionsProps) {
  const say = useTranslate();
  const { autoReviewInstructions } = useClient();
  const menuButton = useRef<HTMLButtonElement>(null);
  const [hasFailed, setHasFailed] = useState(false);
  const deletion = useAction(async () => {
    const change = { kind: 'delete', ...rule } as const;
    const outcome = await saveAutoReviewRuleChange(autoReviewInstructions, change, fromHere);
    setHasFailed(outcome === 'failed');
    const { activeElement, body } = document;
    if (outcome !== 'failed' && (activeElement === body || activeElement === menuButton.current))
      onFocusLost();
  });
  return (
    <>
      {hasFailed && (
        <span role="alert" title={say(text.notSaved)}>
          <Icon name="exclamation-triangle" size="sm" aria-label={say(text.notSaved)} />
        </span>
      )}
      <KitMenu.Root>
        <KitMenu.Trigger>
          <IconButton
            ref={menuButton}
            variant="ghost"
            size="sm"
            icon="ellipsis"
            aria-label={say(text.moreForRule, { 0: rule.text })}
            isPending={deletion.isPending}
          />
        </KitMenu.Trigger>
        <KitMenu.Content placement="bottom-end">
          <KitMenu.Item onSelect={onEdit}>{say(text.editRule)}</KitMenu.Item>
          <KitMenu.Item onSelect={() => deletion.dispatch()}>{say(text.deleteRule)}</KitMenu.Item>
        </KitMenu.Content>
      </KitMenu.Root>
    </>
  );
}
