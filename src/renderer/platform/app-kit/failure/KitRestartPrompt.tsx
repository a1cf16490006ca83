import { useId } from 'react';
import { useTranslate } from '../../messages/useTranslate.ts';
import { Button } from '../../ui-kit/buttons/Button.tsx';
import { KitText } from '../text/KitText.tsx';
import './KitRestartPrompt.css';
import { text } from './messages.ts';
import { useRelaunch } from './relaunch.ts';

export function KitRestartPrompt() {
  const say = useTranslate();
  const id = useId();
  const app = useRelaunch();
  if (!app) return null;
  return (
    <div className="tamb-kit-restart-prompt" role="alert" aria-labelledby={id}>
      <KitText id={id} level="label" color="tertiary">
        {say(text.restartExplained)}
      </KitText>
      <Button size="sm" disabled={app.isPending} onClick={app.relaunch}>
        {say(text.restart)}
      </Button>
    </div>
  );
}
