import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from '../messages.ts';
import './stateRows.css';

/** Grey shapes where the Bots will stand. */
export function SidebarLoading() {
  const say = useTranslate();
  return (
    <div className="tamb-sidebar-loading" role="status" aria-label={say(text.loadingBots)}>
      {[64, 48, 72].map((width) => (
        <span key={width}>
          <i />
          <b style={{ width: `${width}%` }} />
        </span>
      ))}
    </div>
  );
}

export function SidebarEmpty() {
  const say = useTranslate();
  return (
    <p className="tamb-empty-sidebar">
      <b>{say(text.noBots)}</b>
      {say(text.noBotsDetail)}
    </p>
  );
}
