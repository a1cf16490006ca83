import type { ReactNode } from 'react';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import './native.css';

/** A saved login, by its name and one line of facts. */
export const LoginLine = ({ title, detail }: { title: string; detail: ReactNode }) => (
  <div className="tamb-login-line">
    <Icon name="key" size="sm" aria-hidden />
    <div>
      {title && (
        <KitText weight="medium" truncate dir="auto">
          {title}
        </KitText>
      )}
      {detail}
    </div>
  </div>
);
