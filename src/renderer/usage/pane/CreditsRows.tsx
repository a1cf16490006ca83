import { type ReactNode, type Ref, type RefCallback, use, useCallback, useEffect, useRef } from 'react';
import { useStoreRead } from '../../client/reads/useStoreRead.ts';
import { type CreditsView, ShellActionsContext } from '../../client/shellActions.ts';
import { useClient } from '../../client/useClient.tsx';
import { KitAnimatedText } from '../../platform/app-kit/text/KitAnimatedText.tsx';
import { Message } from '../../platform/messages/Message.tsx';
import { useTexts, useTranslate } from '../../platform/messages/useTranslate.ts';
import { KitVisuallyHidden } from '../../platform/overlays/announcer.tsx';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { SettingLine } from '../../settings-rows/SettingLine.tsx';
import { text } from './messages.ts';
import { type CreditsBalance, type CreditsModel, creditsOf, noCredits } from './model/credits.ts';
import { SkeletonRows } from './skeletons.tsx';
import { UsageRow } from './UsageRow.tsx';
import './usagePane.css';

const CREDITS = { name: 'unified-credits', copy: text.creditsNotLoaded };

interface CreditsLook {
  /** For the older layout. */
  isCompact?: boolean;
}

/** What is left of the credits, and the ways to more. */
export function CreditsRows({ isCompact = false }: CreditsLook) {
  const { say, locale } = useTexts();
  const { unifiedCredits } = useClient();
  const openCredits = use(ShellActionsContext)?.openCredits;
  useEffect(() => unifiedCredits.load(), [unifiedCredits]);
  const onOpen = (view: CreditsView) => unifiedCredits.open(view, openCredits);
  const onRetry = () => void unifiedCredits.refresh();
  const read = useStoreRead(CREDITS, unifiedCredits.snapshots, onRetry);
  const rows = (credits: CreditsModel) => (
    <CreditsModelRows {...{ credits, isCompact, onOpen, onRetry }} hasDialogs={!!openCredits} />
  );
  return (
    <div data-tamb-usage-row="credits">
      {read
        .map((wallet) => creditsOf(wallet, locale))
        .panel({
          value: rows,
          empty: rows(noCredits),
          unavailable: rows(noCredits),
          loading: isCompact ? (
            <UsageRow anchorId="on-demand" label={say(text.additionalCredits)}>
              <span className="tamb-usage-figure">{say(text.loadingCredits)}</span>
            </UsageRow>
          ) : (
            <SkeletonRows count={1} status={say(text.loadingCredits)} />
          ),
        })}
    </div>
  );
}

interface ModelRowsProps {
  credits: CreditsModel;
  isCompact: boolean;
  /** Without dialogs of its own, the app leads to the web, which offers everything but the limit. */
  hasDialogs: boolean;
  onOpen(view: CreditsView): void;
  onRetry(): void;
}

/** The rule has a different control once it exists, which then takes over the focus. */
function useRuleControl(): RefCallback<HTMLButtonElement> {
  const hadFocus = useRef(false);
  return useCallback((element) => {
    if (hadFocus.current) element?.focus();
    return () => {
      hadFocus.current = document.activeElement === element;
      queueMicrotask(() => {
        hadFocus.current = false;
      });
    };
  }, []);
}

/** Draws the label itself, and ignores the text that `Message` gives it. */
const Balance = ({ balanceLabel, balanceMicros }: Pick<CreditsBalance, 'balanceLabel' | 'balanceMicros'>) => (
  <strong>
    <KitAnimatedText value={balanceMicros} text={balanceLabel} />
  </strong>
);

function CreditsModelRows({ credits, isCompact, hasDialogs, onOpen, onRetry }: ModelRowsProps) {
  const say = useTranslate();
  const ruleControl = useRuleControl();
  const label = say(isCompact ? text.additionalCredits : text.credits);
  const description = isCompact ? undefined : say(text.creditsDetail);
  const size = isCompact ? 'sm' : 'md';
  if (credits.kind === 'enable')
    return (
      <UsageRow anchorId="on-demand" label={label} description={description}>
        <Button size={size} variant="primary" onClick={() => onOpen('top-up')}>
          {say(text.enable)}
        </Button>
      </UsageRow>
    );
  return (
    <>
      <UsageRow anchorId="on-demand" label={label} description={description}>
        <span className="tamb-usage-figure" data-tamb-credits-detail="">
          <Message
            id={text.balanceLeft}
            values={{ balanceLabel: credits.balanceLabel }}
            components={{ 0: <Balance {...credits} /> }}
          />
        </span>
        <span className="tamb-usage-controls" data-tamb-usage-row-controls="">
          <Button size={size} onClick={() => onOpen('top-up')}>
            {say(text.buyCredits)}
          </Button>
          {!credits.autoTopUp && !credits.isAutoTopUpUnknown && (
            <Button
              size={size}
              variant={isCompact ? 'primary' : 'secondary'}
              ref={ruleControl}
              data-opens-credits="auto-top-up"
              onClick={() => onOpen('auto-top-up')}
            >
              {say(text.setAutoTopUp)}
            </Button>
          )}
        </span>
      </UsageRow>
      {credits.isAutoTopUpUnknown && (
        <SettingLine label={say(text.autoTopUp)} description={say(text.autoTopUpNotLoaded)}>
          <Button size={size} onClick={onRetry}>
            {say(text.tryAgain)}
          </Button>
        </SettingLine>
      )}
      {credits.autoTopUp && (
        <EditableLine
          label={say(text.autoTopUp)}
          editLabel={say(text.editAutoTopUp)}
          view="auto-top-up"
          controlRef={ruleControl}
          {...{ onOpen }}
        >
          <Message id={text.whenBelow} values={credits.autoTopUp} components={{ 0: <strong /> }} />
        </EditableLine>
      )}
      {hasDialogs && credits.monthly && <MonthlyLimitLine monthly={credits.monthly} onOpen={onOpen} />}
    </>
  );
}

function MonthlyLimitLine({
  monthly: { usedLabel: used, limitLabel: limit, barPercent, isSpent },
  onOpen,
}: {
  monthly: NonNullable<CreditsBalance['monthly']>;
  onOpen(view: CreditsView): void;
}) {
  const say = useTranslate();
  return (
    <EditableLine
      label={say(text.monthlyLimit)}
      editLabel={say(text.editCreditsLimit)}
      view="monthly-spend-limit"
      {...{ onOpen }}
      meter={
        barPercent !== null && (
          <span className="tamb-usage-small-bar" data-spent={isSpent || undefined} aria-hidden>
            <span style={{ inlineSize: `${barPercent}%` }} />
          </span>
        )
      }
    >
      <strong>
        {limit === null ? say(text.usedThisMonth, { used }) : say(text.usedOf, { used, limit })}
      </strong>
    </EditableLine>
  );
}

interface EditableLineProps {
  label: string;
  /** What the button is called, since its value alone doesn't say what it does. */
  editLabel: string;
  view: CreditsView;
  controlRef?: Ref<HTMLButtonElement>;
  onOpen(view: CreditsView): void;
  meter?: ReactNode;
  children: ReactNode;
}

function EditableLine({ label, editLabel, view, controlRef, onOpen, meter, children }: EditableLineProps) {
  const say = useTranslate();
  return (
    <SettingLine label={label}>
      {meter}
      <button
        ref={controlRef}
        type="button"
        className="tamb-usage-value-button"
        data-tamb-credits-detail=""
        data-opens-credits={view}
        onClick={() => onOpen(view)}
      >
        {/* Whoever steers by voice says what is written there, so the name holds that too. */}
        <KitVisuallyHidden>{editLabel}: </KitVisuallyHidden>
        {children} <span className="tamb-usage-value-edit">{say(text.edit)}</span>
      </button>
    </SettingLine>
  );
}
