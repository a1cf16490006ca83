import type { ReactNode } from 'react';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import './diagrams.css';
import { text } from './messages.ts';

export function DiagramErrorNote({ children }: { children: ReactNode }) {
  const say = useTranslate();
  return (
    <div>
      <div role="note" className="tamb-mermaid-error" data-copy-skip="">
        <Icon name="warning" size="sm" />
        {say(text.notRendered)}
      </div>
      {children}
    </div>
  );
}
