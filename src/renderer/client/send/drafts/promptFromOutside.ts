import { type CellView, createCell } from '../../../../foundation/resources/cell.ts';
import { nonEmptyText } from '../../../../foundation/validate/namedValidators.ts';
import { rpcNullable, rpcObject } from '../../../../foundation/validate/rpcValidator.ts';
import { openWindowChannel } from '../../transport/windowChannel.ts';

export interface PromptFromOutside {
  /** The slot key of a composer that a stranger has filled. It gets no keystrokes until the user goes there. */
  filledFromOutside: CellView<string | null>;
  noteFilledFromOutside(slotKey: string | null): void;
}

const news = rpcObject({ slotKey: rpcNullable(nonEmptyText) });

/** All windows show the draft, and the user may be writing in any of them. */
export function sharePromptFromOutside(): PromptFromOutside & { dispose(): void } {
  const filled = createCell<string | null>(null, { name: 'composer-filled-from-outside' });
  const windows = openWindowChannel('composer-filled-from-outside', news, ({ slotKey }) =>
    filled.set(slotKey),
  );
  return {
    filledFromOutside: filled,
    noteFilledFromOutside(slotKey) {
      filled.set(slotKey);
      windows.tell({ slotKey });
    },
    dispose: windows.dispose,
  };
}
