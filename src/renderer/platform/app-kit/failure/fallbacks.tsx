import type { FunctionComponent } from 'react';
import { useTranslate } from '../../messages/useTranslate.ts';
import { Button } from '../../ui-kit/buttons/Button.tsx';
import { KitText } from '../text/KitText.tsx';
import { KitCopyErrorButton, KitCopyErrorLink } from './copyError.tsx';
import './fallbacks.css';
import { KitRestartPrompt } from './KitRestartPrompt.tsx';
import { text } from './messages.ts';

export interface FallbackProps {
  error: unknown;
  retry: () => void;
}

function AppFallback({ error, retry }: FallbackProps) {
  const say = useTranslate();
  return (
    <div className="tamb-error-boundary" role="alert">
      <KitText as="h2" level="heading2">
        {say(text.appFailed)}
      </KitText>
      <KitText as="p" color="secondary">
        {say(text.appFailedDetail)}
      </KitText>
      <div className="tamb-error-boundary__actions">
        <Button onClick={retry}>{say(text.tryAgain)}</Button>
        <KitCopyErrorButton error={error} />
      </div>
      <KitRestartPrompt />
    </div>
  );
}

function InlineFallback({ error, retry }: FallbackProps) {
  const say = useTranslate();
  return (
    <div className="tamb-error-boundary--inline" role="alert">
      <KitText color="secondary">{say(text.pieceFailed)}</KitText>
      <Button size="sm" onClick={retry}>
        {say(text.tryAgain)}
      </Button>
      <KitText level="label">
        <KitCopyErrorLink error={error} />
      </KitText>
    </div>
  );
}

export type FallbackVariant = 'app' | 'inline';

/** "app" fills a view, "inline" takes the place of a single piece of it. */
export const fallbacks: Readonly<Record<FallbackVariant, FunctionComponent<FallbackProps>>> = {
  app: AppFallback,
  inline: InlineFallback,
};
