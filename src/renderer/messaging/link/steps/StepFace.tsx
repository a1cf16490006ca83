import { createContext, type ReactNode, use, useEffect } from 'react';
import { KitDialogDescription, KitDialogTitle } from '../../../platform/app-kit/dialog/KitDialog.tsx';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { announce } from '../../../platform/overlays/announcements.ts';
import { LinkDialogBotAvatar } from '../LinkDialogBotAvatar.tsx';
import { text } from '../messages.ts';
import { useTextedBot } from '../useTextedBot.ts';

/** Why the last call gave no answer. */
export const CallFailureContext = createContext<unknown>(null);

interface StepFaceProps {
  mood?: 'idle' | 'working' | 'happy' | 'sleeping' | 'thinking';
  title: string;
  detail?: ReactNode;
  /** The fields to fill in. */
  children?: ReactNode;
  actions: ReactNode;
}

/** What every step has: the Bot, what it says, and the buttons. */
export function StepFace({ mood = 'idle', title, detail, children, actions }: StepFaceProps) {
  const say = useTranslate();
  const { bot } = useTextedBot();
  const hasFailed = Boolean(use(CallFailureContext));
  // The dialog stays open between steps, so nothing else tells a screen reader about the new title.
  useEffect(() => void announce(title), [title]);
  return (
    <>
      <LinkDialogBotAvatar bot={bot} state={mood} />
      <div className="tamb-link-step__words">
        <KitDialogTitle>{title}</KitDialogTitle>
        {detail && (
          <KitDialogDescription size="md" color="secondary">
            {detail}
          </KitDialogDescription>
        )}
      </div>
      {children}
      {hasFailed && (
        <KitText as="p" role="alert" color="red">
          {say(text.callFailed)}
        </KitText>
      )}
      <div className="tamb-link-step__actions">{actions}</div>
    </>
  );
}
