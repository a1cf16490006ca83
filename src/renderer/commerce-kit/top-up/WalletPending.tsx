import { useState } from 'react';
import type { MessageId } from '../../../foundation/messages/defineMessages.ts';
import { Button } from '../design/Button.tsx';
import { Callout, CalloutAction } from '../design/controls/Callout.tsx';
import { useTranslation } from '../texts/translation.tsx';
import { text } from './messages.ts';
import type { WalletRead } from './useWalletRead.ts';

/** In the place of what needs the wallet. */
export function WalletPending({ read }: { read: Exclude<WalletRead, { kind: 'ready' }> }) {
  if (read.kind === 'loading') return <LoadingPlaceholder />;
  return <ReadFailure message={text.balanceFailed} retry={read.retry} />;
}

export function ReadFailure({ message, retry }: { message: MessageId; retry(): Promise<void> }) {
  const { t } = useTranslation();
  const [isTrying, setIsTrying] = useState(false);
  const tryAgain = () => {
    setIsTrying(true);
    void retry().finally(() => setIsTrying(false));
  };
  return (
    <Callout tone="danger" variant="tint" role="alert">
      <span>{t(message)}</span>
      <CalloutAction>
        <Button size="sm" loading={isTrying} onClick={tryAgain}>
          {t(text.tryAgain)}
        </Button>
      </CalloutAction>
    </Callout>
  );
}

export const LoadingPlaceholder = () => (
  <div
    className="zell-credits-placeholder"
    aria-busy
    role="status"
    aria-label={useTranslation().t(text.loading)}
  >
    <span />
    <span />
    <span />
  </div>
);
