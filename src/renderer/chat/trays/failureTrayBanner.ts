import type { Texts } from '../../../foundation/messages/texts.ts';
import { agentRowErrorText } from '../../client/roster/agentRowErrorText.ts';
import { text } from './messages.ts';
import type { ConversationAction, Tray } from './tray.ts';
import {
  type TrayBannerModel,
  type TrayButton,
  type TrayCta,
  trayActionButtons,
  trayButton,
  trayCtas,
  type UpgradeStateOf,
} from './trayActions.ts';

export interface FailureBannerContext {
  tray: Tray;
  repeats: number;
  agentId: string;
  /** The one that is under way. */
  conversationAction: ConversationAction['kind'] | null;
  upgradeStateOf: UpgradeStateOf;
  /** The user's message is the last thing said. */
  isPromptUnanswered: boolean;
}

export function failureTrayBanner(texts: Texts, context: FailureBannerContext): TrayBannerModel {
  const { tray, repeats, agentId, conversationAction, upgradeStateOf } = context;
  const { say } = texts;
  const isInfo = tray.severity === 'info' || tray.isLifted === true;
  const ctas = trayCtas(texts, tray);
  const mayAskAgain =
    context.isPromptUnanswered && tray.severity !== 'info' && !tray.isFinal && ctas.length === 0;

  const buttonsOf = (offer: TrayCta): TrayButton[] => {
    if (offer.kind !== 'start-fresh' && offer.kind !== 'roll-back')
      return trayActionButtons(offer, upgradeStateOf);
    const { isPrimary, ...action } = offer;
    const isHeld = conversationAction !== null && conversationAction !== action.kind;
    return [
      trayButton(
        say(action.kind === 'start-fresh' ? text.reset : text.edit),
        { ...action, agentId },
        { emphasis: isPrimary ? 'primary' : 'secondary', availability: isHeld ? 'disabled' : 'ready' },
      ),
    ];
  };
  return {
    tone: isInfo ? 'info' : 'danger',
    announce: isInfo ? 'status' : 'alert',
    icon: { kind: 'tone' },
    title: tray.title,
    body: tray.errorKind ? agentRowErrorText(texts, tray.errorKind, tray, tray.detail) : tray.detail,
    repeats,
    actions: mayAskAgain ? [trayButton(say(text.askAgain), { kind: 'ask-again' })] : ctas.flatMap(buttonsOf),
    dismiss: { kind: 'close', label: say(text.dismiss) },
  };
}
