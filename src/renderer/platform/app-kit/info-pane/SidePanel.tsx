import { type ReactNode, useEffect, useRef } from 'react';
import { IconButton } from '../../ui-kit/buttons/IconButton.tsx';
import { KitText } from '../text/KitText.tsx';
import './paneFrame.css';

interface SidePanelProps {
  title: string;
  closeLabel: string;
  onClose(): void;
  children: ReactNode;
}

/** Lies over the end of the chat, and takes the focus as it opens. */
export function SidePanel({ title, closeLabel, onClose, children }: SidePanelProps) {
  const panel = useRef<HTMLElement>(null);
  useEffect(() => panel.current?.focus(), []);
  return (
    <aside ref={panel} tabIndex={-1} className="tamb-side-panel" aria-label={title}>
      <div className="tamb-info-pane__header">
        <KitText as="h2" level="body2" weight="semibold" truncate>
          {title}
        </KitText>
        <IconButton icon="x" rounded size="lg" aria-label={closeLabel} onClick={onClose} />
      </div>
      {children}
    </aside>
  );
}
