import type { ComponentPropsWithRef, ReactNode } from 'react';
import { adminBlockDetailLines, type AdminBlock } from '../../../foundation/mcp/adminBlock.ts';
import type { Texts } from '../../../foundation/messages/texts.ts';
import { useCopiedFlag } from '../../platform/clipboard/useCopyStatus.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import type { IconName } from '../../platform/ui-kit/icon/namedIcons.ts';
import { ProgressRingGlyph } from '../../platform/ui-kit/status/ProgressRing.tsx';
import { text } from './messages.ts';

export interface AccountGlyph {
  name: IconName | 'loading';
  tone: 'green' | 'yellow' | 'red' | 'secondary';
}

interface AccountPillProps extends Omit<ComponentPropsWithRef<'button'>, 'children'> {
  label: ReactNode;
  detail?: ReactNode;
  glyph?: AccountGlyph | undefined;
  isBusy?: boolean;
}

/** One account of a connector, with its status. */
export const AccountPill = ({
  label,
  detail,
  glyph,
  isBusy = false,
  disabled = false,
  ...attributes
}: AccountPillProps) => (
  <Button
    variant="outline"
    size="sm"
    rounded
    {...attributes}
    className="tamb-connector-card__account"
    disabled={disabled || isBusy}
    aria-busy={isBusy || undefined}
  >
    <AccountPillLabel {...{ label, detail }} />
    <AccountPillGlyph {...{ glyph, isBusy }} />
  </Button>
);

const AccountPillLabel = ({ label, detail }: Pick<AccountPillProps, 'label' | 'detail'>) => (
  <>
    <bdi>{label}</bdi>
    {detail && <small>{detail}</small>}
  </>
);

function AccountPillGlyph({ glyph, isBusy }: Pick<AccountPillProps, 'glyph' | 'isBusy'>) {
  if (isBusy || glyph?.name === 'loading') return <ProgressRingGlyph indeterminate size="xs" />;
  return glyph ? <Icon name={glyph.name} size="xs" color={glyph.tone} /> : null;
}

/** Says why it failed, and copies all that is known about that. */
export function FailurePill({ failure, copyText = failure }: { failure: string; copyText?: string }) {
  const say = useTranslate();
  const [isCopied, copy] = useCopiedFlag();
  return (
    <AccountPill
      label={failure}
      detail={isCopied && say(text.copied)}
      glyph={{ name: 'exclamation-circle', tone: 'red' }}
      title={say(text.copy)}
      aria-label={`${failure.replace(/\.$/, '')}. ${say(text.copy)}`}
      onClick={() => void copy(copyText)}
    />
  );
}

export const connectorFailureCopyText = (
  {
    failureDetail = '',
    adminBlock,
  }: { failureDetail?: string | undefined; adminBlock?: AdminBlock | undefined },
  connectorName: string,
  texts: Pick<Texts, 'say'>,
): string =>
  [
    ...(failureDetail ? [failureDetail] : []),
    ...(adminBlock ? adminBlockDetailLines(adminBlock, connectorName, texts) : []),
  ].join('\n');

export const waitingGlyph = (isWaiting: boolean): AccountGlyph =>
  isWaiting ? { name: 'loading', tone: 'secondary' } : { name: 'exclamation-circle', tone: 'yellow' };

export function CopyDetailsButton({ details }: { details: string }) {
  const say = useTranslate();
  const [isCopied, copy] = useCopiedFlag();
  return (
    <Button variant="secondary" size="lg" leadingIcon="copy" onClick={() => void copy(details)}>
      {say(isCopied ? text.copied : text.copy)}
    </Button>
  );
}

export function AdminHelpNote({ reason }: { reason: string }) {
  const say = useTranslate();
  return (
    <div className="tamb-connector-card__help" role="note">
      <b>{reason}</b>
      <p>{say(text.adminHelpDetail)}</p>
    </div>
  );
}
