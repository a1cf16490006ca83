import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { text as texts } from './messages.ts';
import './visualization.css';

export interface VisualizationFallbackProps {
  text: string;
  detail?: string | undefined;
  onRetry?: (() => void) | undefined;
}

export function VisualizationFallback({ text, detail, onRetry }: VisualizationFallbackProps) {
  const say = useTranslate();
  return (
    <div className="tamb-visualization__fallback" role="status">
      <KitText level="label" color="tertiary">
        {text}
      </KitText>
      {detail && (
        <KitText level="caption" color="tertiary" className="tamb-visualization__detail" dir="auto">
          {detail}
        </KitText>
      )}
      {onRetry && (
        <Button size="sm" variant="secondary" onClick={onRetry}>
          {say(texts.retry)}
        </Button>
      )}
    </div>
  );
}
