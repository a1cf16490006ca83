import { text } from '../../../platform/app-kit/messages.ts';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import './loading.css';

/** Stands for a pane until that has been loaded. */
export default function SettingsPaneSkeleton() {
  return (
    <div className="tamb-settings-skeleton" role="status" aria-label={useTranslate()(text.loading)}>
      <span data-part="card" />
      <span data-part="heading" />
      <span />
      <span />
      <span data-part="heading" />
      <span />
    </div>
  );
}
