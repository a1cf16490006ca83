import type { CSSProperties, ReactNode } from 'react';
import { FileKindIcon } from '../../platform/app-kit/icons/FileKindIcon.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { IconButton } from '../../platform/ui-kit/buttons/IconButton.tsx';
import { text as stageText } from '../../chat/stage/messages.ts';
import { CanvasDesignToggle } from './comments/CanvasDesignToggle.tsx';
import type { CanvasDesign } from './comments/useCanvasDesign.ts';
import { PageTitle, type StageTitle } from '../PageTitle.tsx';
import '../page.css';

export interface CanvasPageHeaderProps {
  design: Pick<CanvasDesign, 'state' | 'toggle'>;
  dismiss(): void;
  /** Style of the comment toggle. */
  ink?: CSSProperties | undefined;
  isScrolled?: boolean | undefined;
  stageTitle: StageTitle;
  titleId: string;
  /** Stands between the comment toggle and the close button, such as the share control. */
  children?: ReactNode;
}

export function CanvasPageHeader({ design, dismiss, ink, isScrolled, ...props }: CanvasPageHeaderProps) {
  const { stageTitle, titleId, children } = props;
  const say = useTranslate();
  return (
    <header className="tamb-page-header" data-scrolled={isScrolled ? '' : undefined}>
      <FileKindIcon kind="canvas" size={24} />
      <PageTitle id={titleId} {...stageTitle} />
      <CanvasDesignToggle design={design.state} style={ink} onToggle={design.toggle} />
      {children}
      <IconButton variant="ghost" icon="x" aria-label={say(stageText.close)} onClick={dismiss} />
    </header>
  );
}
