import { KitNotice } from '../../platform/app-kit/banner/KitNotice.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';
import type { ComposerSends } from './useComposerSends.ts';

/** Why the last prompt didn't go out, until the user has read it. */
export function SendRefusalNotice({ sends, title }: { sends: ComposerSends; title: string }) {
  const say = useTranslate();
  if (!sends.failureText) return null;
  return (
    <KitNotice
      sentiment="danger"
      role="alert"
      title={title}
      body={sends.failureText}
      dismiss={{ kind: 'close', label: say(text.closeNotice) }}
      onDismiss={sends.actions.dismissFailure}
    />
  );
}
