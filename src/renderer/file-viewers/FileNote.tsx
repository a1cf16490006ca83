import type { MessageId } from '../../foundation/messages/defineMessages.ts';
import { useTranslate } from '../platform/messages/useTranslate.ts';
import './fileFrame.css';

/** What to know about the way in which a file is shown. */
export function FileNote({ note }: { note: MessageId }) {
  const say = useTranslate();
  return (
    <p className="tamb-file-note" dir="auto" role="note" data-find-skip="">
      {say(note)}
    </p>
  );
}
