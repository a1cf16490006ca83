import { KitButton } from '../../platform/app-kit/buttons/buttons.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import './stageMessage.css';

export interface StageMessageProps {
  title: string;
  detail?: string;
  action?: { label: string; run: () => void; isPending?: boolean };
}

/** In the middle of a view that has nothing else to show. */
export const StageMessage = ({ title, detail, action }: StageMessageProps) => (
  <main className="tamb-stage-message">
    <div role={action && 'alert'}>
      <KitText as="h1" level="heading3">
        {title}
      </KitText>
      {detail && (
        <KitText as="p" color="secondary">
          {detail}
        </KitText>
      )}
    </div>
    {action && (
      <KitButton pending={action.isPending} onClick={action.run}>
        {action.label}
      </KitButton>
    )}
  </main>
);
