import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';
import type { PageFrameLayout } from './PageSkeleton.tsx';
import './pageSkeleton.css';

export const PageDeletedNotice = ({ layout }: { layout: PageFrameLayout }) => {
  const say = useTranslate();
  return (
    <div className="tamb-page-deleted" data-canvas-frame-deleted="" data-layout={layout}>
      {say(text.deleted)}
    </div>
  );
};
