import { useTexts } from '../platform/messages/useTranslate.ts';
import { updateStatusLine } from './statusTexts.ts';
import { useUpdateStatus } from './useUpdateStatus.ts';

/** What is to be said of the app's updates, in one line. */
export function UpdateLine() {
  const texts = useTexts();
  const status = useUpdateStatus();
  return status ? updateStatusLine(texts, status).text : null;
}
