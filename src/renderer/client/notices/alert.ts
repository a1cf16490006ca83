import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { viewOf } from '../../../foundation/resources/viewOf.ts';
import type { AlertSpec, ConfirmSpec } from '../../platform/app-kit/dialog/ask.ts';
import type { ClientModule } from '../clientModule.ts';
import type { AlertCard } from './alertCards.ts';

/** A `notice` has one button, and counts as accepted however the user closes it. */
export type AlertRequest =
  ({ kind: 'confirm'; card?: AlertCard } & ConfirmSpec) | ({ kind: 'notice' } & AlertSpec);

export interface RaisedAlert {
  id: number;
  request: AlertRequest;
  answer(isAccepted: boolean): void;
  /** Its dialog has left the screen, so the next may come. */
  close(): void;
}

/** Dialogs that wait for an answer, one at a time. Each promise says whether the user accepted. */
export interface AlertStore {
  shown: CellView<RaisedAlert | null>;
  /** Takes the place of the one on screen, which counts as declined. */
  alert(request: AlertRequest): Promise<boolean>;
  alertWhenFree(request: AlertRequest): Promise<boolean>;
  /** Declines the one on screen. */
  cancel(): void;
  /** Declines them all: they were about the account that has gone. */
  reset(): void;
}

export function createAlertStore(): AlertStore {
  /** The first one is on screen. */
  const line = createCell<readonly RaisedAlert[]>([], { name: 'alerts' });
  let lastId = 0;

  const raise = (request: AlertRequest, place: (raised: RaisedAlert) => readonly RaisedAlert[]) =>
    new Promise<boolean>((answer) => {
      const id = ++lastId;
      const close = () => line.update((all) => all.filter((other) => other.id !== id));
      line.set(place({ id, request, answer, close }));
    });
  const declineShown = () => {
    const [shown, ...waiting] = line.get();
    shown?.answer(false);
    return waiting;
  };

  return {
    shown: viewOf(line, ([first]) => first ?? null),
    alert: (request) => raise(request, (raised) => [raised, ...declineShown()]),
    alertWhenFree: (request) => raise(request, (raised) => [...line.get(), raised]),
    cancel: () => line.set(declineShown()),
    reset() {
      for (const { answer } of line.get()) answer(false);
      line.set([]);
    },
  };
}

export interface AlertMembers {
  alert: AlertStore;
}

export function createAlertModule(): ClientModule<AlertMembers> {
  const alert = createAlertStore();
  return { members: { alert }, ports: {}, lifecycle: { reset: alert.reset, dispose: alert.reset } };
}
