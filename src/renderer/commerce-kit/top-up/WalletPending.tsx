import { useState } from 'react';
import { Button } from '../design/Button.tsx';
import { Callout, CalloutAction } from '../design/controls/Callout.tsx';
import { useTranslation } from '../texts/translation.tsx';
import { text } from './messages.ts';
import type { WalletRead } from './useWalletRead.ts';

/** In the place of what needs the wallet. */
export function WalletPending({ read }: { read: Exclude<WalletRead, { kind: 'ready' }> }) {
  const { t } = useTranslation();
  const [isTrying, setIsTrying] = useState(false);
  if (read.kind === 'loading') return <LoadingPlaceholder />;
  const retry = () => {
    setIsTrying(true);
    void read.retry().finally(() => setIsTrying(false));
  };
  return (
    <Callout tone="danger" variant="tint" role="alert">
      <span>{t(text.balanceFailed)}</span>
      <CalloutAction>
        <Button size="sm" loading={isTrying} onClick={retry}>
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
