import { type ComponentType, type ReactNode, useEffect, useId, useRef } from 'react';
import type { Money } from '../../client/credits/prepaid.ts';
import { shortAmount } from '../amounts/issueText.ts';
import { useCommerce } from '../CommerceProvider.tsx';
import { Button, buttonVariants } from '../design/Button.tsx';
import type { IconProps } from '../design/icons/createIcon.tsx';
import { ClockIcon, CreditcardFrontIcon, ReceiptCheckIcon } from '../design/icons/icons.ts';
import { Modal } from '../design/modal/Modal.ts';
import { usePanelParts } from '../design/modal/panelParts.ts';
import { formatMoneyAmount } from '../formatMoney.ts';
import { moneyEqual } from '../money.ts';
import { useTranslation } from '../texts/translation.tsx';
import { usePrepaidWallet } from '../wallet/usePrepaidWallet.ts';
import { text } from './messages.ts';
import type { TopUpHostProps, TopUpSettled } from './topUpForm.ts';

type SettledKind = 'added' | 'processing' | 'invoice' | 'inline';

const icons: Record<Exclude<SettledKind, 'added'>, ComponentType<IconProps>> = {
  processing: ClockIcon,
  invoice: ReceiptCheckIcon,
  inline: CreditcardFrontIcon,
};

function SettledMark({ kind }: { kind: SettledKind }) {
  if (kind === 'added')
    return (
      <span aria-hidden className="zell-commerce-settled-mark" data-kind={kind}>
        <svg
          viewBox="0 0 24 24"
          fill="none"
          stroke="currentColor"
          strokeLinecap="round"
          strokeLinejoin="round"
        >
          <path
            className="zell-commerce-check-draw"
            d="M5.5 12.5l4 4 9-9"
            strokeWidth={2.75}
            pathLength={1}
          />
        </svg>
      </span>
    );
  const Icon = icons[kind];
  return (
    <span aria-hidden className="zell-commerce-settled-mark" data-kind={kind}>
      <Icon />
    </span>
  );
}

function SettledLayout(props: {
  mark: ReactNode;
  title: string;
  titleId?: string;
  description: ReactNode;
  /** Below the description. */
  content?: ReactNode;
  children: ReactNode;
}) {
  const { Header, Title, Description, Body, Footer } = usePanelParts();
  return (
    <>
      <Header hideClose>
        {props.mark}
        <Title {...(props.titleId && { id: props.titleId })}>{props.title}</Title>
      </Header>
      <Body className="zell-commerce zell-credits-settled">
        <Description>{props.description}</Description>
        {props.content}
      </Body>
      <Footer>
        <Modal.FooterActions mobileDirection="row">{props.children}</Modal.FooterActions>
      </Footer>
    </>
  );
}

type Shown = Exclude<TopUpSettled, { kind: 'rule-saved' }>;

/** What became of a purchase. Amounts are those of the answer: the service may have gone on with an earlier purchase. */
export function SettledResult({
  settled,
  onDone,
  renderEmbeddedCheckout,
}: {
  settled: Shown;
  onDone(): void;
} & Pick<TopUpHostProps, 'renderEmbeddedCheckout'>) {
  const { t } = useTranslation();
  const { locale } = useCommerce();
  const { wallet } = usePrepaidWallet();
  const titleId = useId();
  const done = useRef<HTMLButtonElement>(null);
  const next = useRef<HTMLAnchorElement>(null);
  // What had the focus is gone. The main button tells what became of the purchase.
  useEffect(() => (next.current ?? done.current)?.focus(), []);
  const named = (amount: Money) => ({ amount: shortAmount(amount, locale) });
  const layout = (
    kind: SettledKind,
    title: string,
    description: ReactNode,
    { link, content }: { link?: ReactNode; content?: ReactNode } = {},
  ) => (
    <SettledLayout mark={<SettledMark kind={kind} />} {...{ title, titleId, description, content }}>
      <Button
        ref={done}
        aria-describedby={titleId}
        variant={kind === 'added' ? 'primary' : 'secondary'}
        onClick={onDone}
      >
        {t(text.done)}
      </Button>
      {link}
    </SettledLayout>
  );
  const link = (href: string, label: string) => (
    <a ref={next} aria-describedby={titleId} href={href} className={buttonVariants({ variant: 'primary' })}>
      {label}
    </a>
  );

  if (settled.kind === 'inline') {
    const { amount, handoff } = settled;
    const content = renderEmbeddedCheckout?.(handoff);
    if (content) return layout('inline', t(text.checkout), t(text.embeddedBody, named(amount)), { content });
    const body = t(text.inlineBody, named(amount));
    return layout('inline', t(text.inline), body, { link: link(handoff.url, t(text.openCheckout)) });
  }
  const { outcome, balanceBefore } = settled;
  const amounts = named(outcome.amount);
  if (outcome.kind === 'invoice') {
    const body = t(text.invoiceBody, amounts);
    return layout('invoice', t(text.invoice), body, { link: link(outcome.invoiceUrl, t(text.openInvoice)) });
  }
  if (outcome.kind !== 'succeeded')
    return layout('processing', t(text.processing), t(text.processingBody, amounts));
  const isKnown = wallet && !moneyEqual(wallet.balance, balanceBefore);
  // The line keeps its place until the new balance has come.
  const balance = isKnown
    ? t(text.newBalance, { balance: formatMoneyAmount(wallet.balance, locale) })
    : '\u00a0';
  return layout('added', t(text.added, amounts), balance);
}
