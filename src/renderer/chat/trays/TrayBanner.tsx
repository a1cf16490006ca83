import { Fragment, type ReactNode } from 'react';
import { BannerFrame, KitBannerButton } from '../../platform/app-kit/banner/BannerFrame.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';
import type { Tray } from './tray.ts';
import type { TrayBannerAction, TrayBannerModel, TrayButton, TrayIntent } from './trayActions.ts';

export interface TrayBannerProps {
  tray: Pick<Tray, 'id' | 'kind'>;
  banner: TrayBannerModel;
  onDismiss: () => void;
  onIntent?: (intent: TrayIntent) => void;
  /** For buttons that do their own work. Null leaves the button to the banner. */
  ownButton?: (button: TrayButton) => ReactNode;
}

const marks: Partial<Record<TrayIntent['kind'], string>> = {
  'increase-limits': 'increase-limits',
  'opt-into-training': 'opt-into-training',
  'use-banked-reset': 'use-banked-reset',
  'buy-credits': 'buy-credits',
  'open-referral': 'refer-friend',
};

export function TrayBanner({ tray, banner, onDismiss, onIntent, ownButton }: TrayBannerProps) {
  const say = useTranslate();
  const { tone, icon, announce, title, body, repeats = 1, actions = [], dismiss } = banner;
  const draw = (action: TrayBannerAction) =>
    action.kind === 'note' ? (
      <Note words={action.text} />
    ) : (
      (ownButton?.(action) ?? <IntentButton button={action} onPress={() => onIntent?.(action.intent)} />)
    );
  const count = repeats > 1 && (
    <span className="tamb-tray__occurrences-meta">{say(text.repeats, { count: repeats })}</span>
  );
  return (
    <BannerFrame
      className="tamb-tray"
      titleClassName="tamb-tray__title"
      data-kind={tray.kind}
      data-tray-id={tray.id}
      sentiment={tone}
      icon={icon?.kind === 'glyph' ? icon.name : undefined}
      {...{ announce, title, dismiss, onDismiss }}
      body={
        (body || count) && (
          <>
            {body} {count}
          </>
        )
      }
      actions={
        actions.length > 0 &&
        runsOf(actions).map((run) => {
          const drawn = run.map((action) => <Fragment key={keyOf(action)}>{draw(action)}</Fragment>);
          return isGrouped(run[0]!) ? (
            <span key={keyOf(run[0]!)} className="tamb-tray__action-group">
              {drawn}
            </span>
          ) : (
            drawn
          );
        })
      }
    />
  );
}

const keyOf = (action: TrayBannerAction) =>
  action.kind === 'note' ? action.text : action.intent.kind + action.label;

/** Buttons that lead to more usage stay together with their notes, even where the actions take several lines. */
const isGrouped = (action: TrayBannerAction) =>
  action.kind === 'note' || ['upgrade-cta', 'use-banked-reset'].includes(action.intent.kind);

/** Puts grouped neighbours into one run, and every other action into one of its own. */
function runsOf(actions: readonly TrayBannerAction[]): TrayBannerAction[][] {
  const runs: TrayBannerAction[][] = [];
  for (const action of actions) {
    const last = runs.at(-1);
    if (last && isGrouped(action) && isGrouped(last[0]!)) last.push(action);
    else runs.push([action]);
  }
  return runs;
}

const IntentButton = ({ button, onPress }: { button: TrayButton; onPress: () => void }) => (
  <>
    <KitBannerButton
      kind={button.emphasis}
      isPending={button.availability === 'busy'}
      disabled={button.availability === 'disabled'}
      data-tamb-tray-banner-action={marks[button.intent.kind]}
      onClick={onPress}
    >
      {button.label}
    </KitBannerButton>
    {button.note && <Note words={button.note} />}
  </>
);

const Note = ({ words }: { words: string }) => (
  <KitText level="label" color="secondary">
    {words}
  </KitText>
);
