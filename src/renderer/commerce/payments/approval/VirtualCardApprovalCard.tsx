import { formatMoneyText } from '../../../../card-formats/money/moneyText.ts';
import { readSpendRequest, type SpendRequest } from '../../../../card-formats/orders/spendRequest.ts';
import type { SendMessageEntry } from '../../../../card-formats/transcriptEntry.ts';
import { withoutAbsent } from '../../../../foundation/withoutAbsent.ts';
import { AnswerButton } from '../../../chat/answers/RequestCard.tsx';
import { RequestEntry } from '../../../chat/answers/RequestEntry.tsx';
import { SettledLine } from '../../../chat/answers/SettledLine.tsx';
import { useLocalAnswer } from '../../../chat/answers/useLocalAnswer.ts';
import { visibleLineOf } from '../../../chat/answers/visibleText.ts';
import { CardFrame } from '../../../chat/cards/kit/CardFrame.tsx';
import { lineItemSummaryOf } from '../../../chat/cards/order-outcomes/lineItems.ts';
import type { CardViewProps } from '../../../chat/entry-views/pieces/cardRoutes.tsx';
import { useTranscriptInteractions } from '../../../chat/entry-views/pieces/TranscriptInteractions.tsx';
import { UnknownMessageRow } from '../../../chat/entry-views/pieces/UnknownMessageCard.tsx';
import { KitTile } from '../../../platform/app-kit/rows/KitTile.tsx';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { ChargesList, priceLinesOf } from '../ChargesList.tsx';
import { CheckoutFrame } from '../CheckoutFrame.tsx';
import { ItemRows } from '../ItemRows.tsx';
import { JourneysList } from '../journeys.tsx';
import { text as shared } from '../messages.ts';
import { answeredSpendOf } from './answerState.ts';
import { MethodPicker, useWalletMethods } from './MethodPicker.tsx';
import { text } from './messages.ts';
import { useSpendAnswer } from './useSpendAnswer.ts';

export function VirtualCardApprovalEntry({ entry }: CardViewProps<SendMessageEntry>) {
  const request = readSpendRequest(entry.message.approval);
  if (!request) return <UnknownMessageRow entry={entry} />;
  return (
    <RequestEntry entry={entry} subject={request.merchant.name} isBare={request.status !== 'pending'}>
      <ApprovalCard {...{ entry, request }} />
    </RequestEntry>
  );
}

interface ApprovalProps {
  entry: SendMessageEntry;
  request: SpendRequest;
}

function ApprovalCard({ entry, request }: ApprovalProps) {
  const { say, locale } = useTexts();
  const answer = useSpendAnswer(entry, request);
  const answered = answeredSpendOf(request, answer.sent);
  const amount = formatMoneyText(request.total, locale);
  const merchant = visibleLineOf(request.merchant.name);
  if (!answered) return <OpenRequest {...{ entry, request, answer, amount, merchant }} />;
  const title = `${amount} · ${merchant}`;
  return (
    <div className="tamb-checkout-note">
      {/* An element, since a plain text would show the hidden characters that some languages use in amounts. */}
      <SettledLine outcome={answered.outcome} label={say(answered.label)} detail={<>{title}</>}>
        <CardFrame label={merchant} className="tamb-checkout">
          <SpendHeader title={title} request={request} />
          <SpendContents request={request} />
          <ChargesList charges={priceLinesOf(request)} total={request.total} />
        </CardFrame>
      </SettledLine>
    </div>
  );
}

interface OpenRequestProps extends ApprovalProps {
  answer: ReturnType<typeof useSpendAnswer>;
  amount: string;
  merchant: string;
}

function OpenRequest({ entry, request, answer, amount, merchant }: OpenRequestProps) {
  const { say } = useTexts();
  const { agentId } = useTranscriptInteractions();
  const { value: chosen, record: choose } = useLocalAnswer('virtual-card-method', agentId, entry.id);
  const wallet = useWalletMethods(`${agentId} ${entry.id}`, chosen);
  const { submit, isOtherBusy, phase, canAnswer } = answer;
  const isConfirming = submit?.kind === 'confirming' || submit?.kind === 'cancelling';
  const title = say(text.title, { amount, merchant });
  const button = { answer, disabled: isOtherBusy };
  return (
    <CheckoutFrame
      label={title}
      answer={answer}
      note={answer.note}
      hint={isOtherBusy ? say(text.otherBusy) : canAnswer && wallet.gone && say(shared.paymentGone)}
      actions={
        (canAnswer || phase !== 'open') && (
          <>
            <AnswerButton
              {...button}
              choice="approve"
              variant="primary"
              leadingIcon="key"
              runningLabel={say(isConfirming ? text.confirming : text.approving)}
              about={wallet.selected}
              disabled={isOtherBusy || wallet.isLoading || !wallet.canPay}
              onAnswer={() => void answer.answer({ kind: 'approve', paymentMethodId: wallet.selected?.id })}
            >
              {say(text.approve)}
            </AnswerButton>
            {isConfirming ? (
              <Button
                variant="ghost"
                disabled={submit.kind === 'cancelling'}
                onClick={() => answer.cancelConfirmation()}
              >
                {say(text.cancel)}
              </Button>
            ) : (
              <>
                <AnswerButton
                  {...button}
                  choice="pay-another-way"
                  onAnswer={() => void answer.answer({ kind: 'pay-another-way' })}
                >
                  {say(text.payAnotherWay)}
                </AnswerButton>
                <AnswerButton
                  {...button}
                  choice="deny"
                  variant="ghost"
                  onAnswer={() => void answer.answer({ kind: 'deny' })}
                >
                  {say(text.deny)}
                </AnswerButton>
              </>
            )}
          </>
        )
      }
    >
      <SpendHeader title={title} request={request} />
      <SpendContents request={request} />
      <div className="tamb-checkout__choices">
        <MethodPicker
          {...{ wallet, amount }}
          disabled={!canAnswer || isOtherBusy}
          onChoose={({ id, name, brand, last4 }) => choose(withoutAbsent({ id, name, brand, last4 }))}
        />
      </div>
      <ChargesList
        charges={priceLinesOf(request)}
        total={request.total}
        earlierTotal={request.earlierTotal}
      />
    </CheckoutFrame>
  );
}

function SpendHeader({ title, request: { merchant, context } }: { title: string; request: SpendRequest }) {
  return (
    <header className="tamb-checkout__head">
      <KitTile icon="credit-card" tone="yellow" />
      <span className="tamb-checkout__words">
        <KitText as="h3" level="heading3">
          {title}
        </KitText>
        {merchant.url && (
          <KitText level="label" color="tertiary" dir="ltr">
            {URL.parse(merchant.url)?.host.replace(/^www\./, '')}
          </KitText>
        )}
        {context && <KitText color="secondary">{visibleLineOf(context)}</KitText>}
      </span>
    </header>
  );
}

function SpendContents({ request }: { request: SpendRequest }) {
  const contents = lineItemSummaryOf(request)?.contents;
  if (!contents) return null;
  return contents.kind === 'flights' ? (
    <JourneysList legs={contents.legs} />
  ) : (
    <ItemRows items={contents.items} />
  );
}
