import type { ReactNode, Ref } from 'react';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import type { IconName } from '../../platform/ui-kit/icon/namedIcons.ts';
import './stageMessage.css';

export interface StageMessageProps {
  icon?: IconName;
  title: string;
  detail?: string;
  /** The ways out. With them, the message is an alert. */
  children?: ReactNode;
  ref?: Ref<HTMLElement> | undefined;
}

/** A message in the middle of a view that has nothing else to show. */
export const StageMessage = ({ icon, title, detail, children, ref }: StageMessageProps) => (
  <main ref={ref} className="tamb-stage-message" tabIndex={-1}>
    {icon && (
      <span className="tamb-stage-message__icon">
        <Icon name={icon} />
      </span>
    )}
    <div role={children ? 'alert' : undefined}>
      <KitText as="h1" level="heading3">
        {title}
      </KitText>
      {detail && (
        <KitText as="p" color="secondary">
          {detail}
        </KitText>
      )}
    </div>
    {children && <div className="tamb-stage-message__actions">{children}</div>}
  </main>
);
