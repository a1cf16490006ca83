import { useTexts } from '../platform/messages/useTranslate.ts';
import { Button } from '../platform/ui-kit/buttons/Button.tsx';
import { Dialog } from '../platform/ui-kit/dialog/Dialog.tsx';
import { Icon } from '../platform/ui-kit/icon/Icon.tsx';
import { ProgressRingGlyph } from '../platform/ui-kit/status/ProgressRing.tsx';
import { text } from './messages.ts';
import './networkDebugger.css';
import { useNetworkCheck } from './useNetworkCheck.ts';
import { type CheckRow, rowsOf, verdictOf } from './verdict.ts';

export function NetworkDebuggerDialog({ onClose }: { onClose(): void }) {
  const texts = useTexts();
  const { say } = texts;
  const { checkAgain, ...state } = useNetworkCheck();
  const { title, detail } = verdictOf(state);
  const isRunning = state.phase === 'running';
  const isWell = state.phase === 'finished' && state.steps.every(({ outcome }) => outcome !== 'failed');
  return (
    <Dialog.Root open onOpenChange={(isOpen) => !isOpen && onClose()}>
      <Dialog.Header>
        <Dialog.Title>{say(title)}</Dialog.Title>
        <Dialog.Description>
          <span role="status">{say(detail)}</span>
        </Dialog.Description>
        <Dialog.Close iconSize={16} />
      </Dialog.Header>
      <Dialog.Content>
        <ul className="tamb-network-debugger">
          {rowsOf(state, texts).map((row) => (
            <CheckLine key={row.target} row={row} locale={texts.locale} />
          ))}
        </ul>
      </Dialog.Content>
      <Dialog.Actions>
        <Button
          variant={isRunning || isWell ? 'secondary' : 'primary'}
          isPending={isRunning}
          pendingLabel={say(text.checkingButton)}
          onClick={checkAgain}
        >
          {say(text.checkAgain)}
        </Button>
      </Dialog.Actions>
    </Dialog.Root>
  );
}

const CheckLine = ({ row, locale }: { row: CheckRow; locale: string }) => (
  <li data-state={row.state}>
    <CheckMark state={row.state} />
    <span>
      <b>{row.title}</b>
      <small>{row.detail}</small>
    </span>
    {row.durationMs !== null && (
      <span>
        {new Intl.NumberFormat(locale, { style: 'unit', unit: 'millisecond' }).format(row.durationMs)}
      </span>
    )}
  </li>
);

function CheckMark({ state }: Pick<CheckRow, 'state'>) {
  switch (state) {
    case 'ok':
      return <Icon name="check-circle" aria-hidden />;
    case 'note':
      return <Icon name="exclamation-triangle" aria-hidden />;
    case 'failed':
      return <Icon name="x-circle" aria-hidden />;
    case 'running':
      return <ProgressRingGlyph indeterminate />;
    case 'waiting':
    case 'skipped':
      return <i />;
  }
}
