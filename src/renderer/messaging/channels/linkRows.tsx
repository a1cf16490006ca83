import { useEffect } from 'react';
import { createDocumentActivitySource } from '../../../foundation/page/documentActivity.ts';
import { createPollingPolicy } from '../../../foundation/timing/polling.ts';
import { useAction } from '../../client/actions/useAction.ts';
import type { TextingLineStatus } from '../../client/channels/textingLine.ts';
import {
  useExposedGate,
  useFeatureGateState,
  useLogGateExposure,
} from '../../client/experiments/featureGates.ts';
import { useStoreRead } from '../../client/reads/useStoreRead.ts';
import { useClient } from '../../client/useClient.tsx';
import { useCopiedFlag } from '../../platform/clipboard/useCopyStatus.ts';
import { Message } from '../../platform/messages/Message.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { serviceClock } from '../../platform/timing/serviceClock.ts';
import { useDeadlineRerender } from '../../platform/timing/useDeadlineRerender.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { Tooltip } from '../../platform/ui-kit/floating/Tooltip.tsx';
import { SettingLine } from '../../settings-rows/SettingLine.tsx';
import { text } from './messages.ts';
import { ZoomableQrCode } from './ZoomableQrCode.tsx';

type Available = Extract<TextingLineStatus, { kind: 'available' }>;
type Placement = 'unlinked' | 'anotherNumber';

interface LinkRowProps {
  status: Available;
  placement: Placement;
  onLink(): void;
}

const phonesRead = { name: 'linked-phones', copy: text.phonesFailed };
const SEND_CODE_GATE = 'orvo_bot_messaging_send_code_link';

export function LinkRowByState({ status, onLink }: Omit<LinkRowProps, 'placement'>) {
  const { textingLine } = useClient();
  const phones = useStoreRead(phonesRead, textingLine.phones, () => void textingLine.refresh());
  const hasLine = (status.lineNumber ?? status.pendingCode?.lineNumber ?? null) !== null;
  return phones.row({
    value: ({ length }) =>
      length > 0 && hasLine ? (
        <AnotherNumberLinkRow {...{ status, onLink }} />
      ) : (
        <LinkRowByGate {...{ status, onLink }} placement="unlinked" />
      ),
  });
}

function AnotherNumberLinkRow(props: Omit<LinkRowProps, 'placement'>) {
  const isOn = useExposedGate('orvo_bot_messaging_multiple_numbers');
  return isOn && <LinkRowByGate {...props} placement="anotherNumber" />;
}

/** Either the app has a code sent to the phone, or the phone texts one to the Bot. */
function LinkRowByGate({ status, placement, onLink }: LinkRowProps) {
  const say = useTranslate();
  const gate = useFeatureGateState(SEND_CODE_GATE);
  const logExposure = useLogGateExposure();
  useEffect(() => logExposure(SEND_CODE_GATE), [logExposure]);
  return (
    <div className="tamb-texting-link">
      {gate === 'off' ? (
        <QrLinkRow {...{ status, placement }} />
      ) : (
        <SettingLine
          label={say(placement === 'unlinked' ? text.linkPhone : text.linkAnother)}
          description={say(text.linkPhoneDetail)}
        >
          <Button disabled={gate === 'unknown'} onClick={onLink}>
            {say(text.link)}
          </Button>
        </SettingLine>
      )}
    </div>
  );
}

const watching = createPollingPolicy({
  name: 'texting-link',
  intervalMs: 5000,
  hiddenIntervalMs: null,
  leading: false,
  activity: createDocumentActivitySource(),
});

function QrLinkRow({ status: { pendingCode }, placement }: Omit<LinkRowProps, 'onLink'>) {
  const say = useTranslate();
  const { textingLine } = useClient();
  const { dispatch: issue, failure } = useAction(textingLine.issueCode);
  const isValid = useDeadlineRerender(pendingCode?.expiresAtMs ?? null, serviceClock);
  useEffect(() => {
    if (!isValid) issue();
  }, [isValid, issue]);
  // The phone texts the code to the Bot, and nothing tells this window about it.
  useEffect(() => {
    const run = watching.start(textingLine.refresh);
    return () => run.dispose();
  }, [textingLine]);
  if (failure !== null)
    return (
      <SettingLine failure={say(text.qrFailed)}>
        <Button onClick={() => issue()}>{say(text.tryAgain)}</Button>
      </SettingLine>
    );
  return (
    <div className="tamb-setting-card">
      <div className="tamb-setting-card__words">
        {pendingCode && isValid && (
          <Message
            id={placement === 'unlinked' ? text.qrUnlinked : text.qrAnother}
            components={{ 0: <CopyLinkMessageButton linkMessage={pendingCode.linkMessage} /> }}
          />
        )}
        {isValid && pendingCode?.arrivedAsSms && <p role="alert">{say(text.arrivedAsSms)}</p>}
      </div>
      {pendingCode && isValid && <ZoomableQrCode value={pendingCode.smsUri} label={say(text.qrLabel)} />}
    </div>
  );
}

function CopyLinkMessageButton({ linkMessage, children }: { linkMessage: string; children?: string }) {
  const say = useTranslate();
  const [isCopied, copy] = useCopiedFlag();
  return (
    <Tooltip
      content={say(isCopied ? text.copied : text.copyCode)}
      onOpenChange={(isOpen, change) => {
        if (!isOpen && change.reason === 'trigger-press') change.cancel();
      }}
    >
      <button type="button" className="tamb-texting-link__copy" onClick={() => void copy(linkMessage)}>
        {children}
      </button>
    </Tooltip>
  );
}
