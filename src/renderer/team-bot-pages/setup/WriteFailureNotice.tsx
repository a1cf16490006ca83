import { ClientError } from '../../../foundation/resources/clientFailure.ts';
import { KitNotice } from '../../platform/app-kit/banner/KitNotice.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';

/** Why the last write failed, in the backend's words where it has some for people. */
export function WriteFailureNotice({ failure }: { failure: unknown }) {
  const say = useTranslate();
  if (!failure) return null;
  const told = failure instanceof ClientError ? failure.failure.display?.detail : undefined;
  return <KitNotice role="alert" sentiment="danger" title={told || say(text.saveFailed)} />;
}
