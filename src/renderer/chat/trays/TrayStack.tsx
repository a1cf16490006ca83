import { useTrays } from '../../client/notices/useTrays.ts';
import { useClient } from '../../client/useClient.tsx';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { FailureTray } from './FailureTray.tsx';
import { text } from './messages.ts';
import { TeamUsageLimitBanner } from './TeamUsageLimitBanner.tsx';
import { foldRepeats, type RepeatedTray, type Tray } from './tray.ts';
import './trayStack.css';
import { UsageLimitTray } from './UsageLimitTray.tsx';

export interface TrayStackProps {
  trays: readonly Tray[];
  onOpenUsageSettings: () => void;
  onOpenBuyCredits: () => void;
  onEditBlockedMessage: (agentId: string) => void;
  onAskAgain?: () => void;
  /** The pressed button goes with its tray, so the focus needs a new place. */
  onTrayGone: () => void;
}

export function TrayStack({ trays, onAskAgain, onTrayGone, ...handlers }: TrayStackProps) {
  const say = useTranslate();
  const { dismiss, failure } = useTrays();
  const { noteMoreUsage } = useClient().trays;
  if (trays.length === 0) return null;
  const shown = foldRepeats(trays);

  const draw = ({ tray, ids }: RepeatedTray) => {
    const remove = () => {
      for (const id of ids) dismiss(id);
    };
    const onDismiss = () => {
      remove();
      onTrayGone();
    };
    const onLifted = () => {
      noteMoreUsage();
      if (!onAskAgain) remove();
    };
    const shared = { ...handlers, tray, onDismiss };
    const view =
      tray.errorKind === 'usage_limit' ? (
        <UsageLimitTray key={tray.id} {...shared} {...{ onLifted, onTrayGone }} />
      ) : (
        <FailureTray
          key={tray.id}
          {...shared}
          repeats={ids.length}
          onAskAgain={tray === trays.at(-1) ? onAskAgain : undefined}
        />
      );
    const { usageLimit } = tray;
    if (!usageLimit) return view;
    return <TeamUsageLimitBanner key={tray.id} {...{ tray, usageLimit, onDismiss }} gateOffBanner={view} />;
  };
  const clearAll = () => {
    // Only this chat's trays: those of other chats may not have been read yet.
    for (const { id } of trays) dismiss(id);
    onTrayGone();
  };
  return (
    <section className="tamb-tray-stack" aria-label={say(text.notifications)}>
      {shown.length > 1 && (
        <Button className="tamb-tray-stack__clear-all" variant="ghost" size="sm" onClick={clearAll}>
          {say(text.clearAll)}
        </Button>
      )}
      {shown.map(draw)}
      {failure !== null && (
        <KitText level="label" color="red" role="alert">
          {say(text.wentWrong)}
        </KitText>
      )}
    </section>
  );
}
