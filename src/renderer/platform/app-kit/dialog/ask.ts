import type { ReactNode } from 'react';
import { createCell } from '../../../../foundation/resources/cell.ts';
import { createStaleGuard } from '../../../../foundation/tasks/staleGuard.ts';

export interface AskChoice {
  value: string;
  label: string;
  description?: string;
}

export interface ConfirmSpec {
  title: string;
  description?: string;
  warning?: string;
  footnote?: ReactNode;
  confirmLabel: string;
  /** Label of the button while `perform` goes on. */
  pendingLabel?: string;
  cancelLabel?: string;
  destructive?: boolean;
  size?: 'sm' | 'md' | 'lg';
  /** `surface`: neither button, so that a key that is already on its way decides nothing. */
  initialFocus?: 'confirm' | 'cancel' | 'surface';
  /**
   * The question comes by itself, such as by a link from outside, and ignores a press that was meant for what was
   * there.
   */
  isUnasked?: boolean;
  closeOnOutsidePress?: boolean;
  /**
   * Options to choose from along with the answer. At first none is chosen, unless `choice` names it or there is only
   * one.
   */
  choices?: { label: string; options: readonly AskChoice[]; choice?: string };
  /** If another question is open, the answer is no. Without this, the question waits. */
  declineWhenBusy?: boolean;
  /** Runs when the user confirms. A returned text is a failure: it is shown, and the user can try again. */
  perform?: (choice: string | null) => Promise<string | null | void>;
  /**
   * The dialog stays until `perform` has ended, however long that takes. Otherwise the user can soon leave it: that
   * answers no, `perform` goes on, and its failure is told by a toast.
   */
  staysWhileBusy?: boolean;
  /** Gets a function that puts another question in the place of this one while it is open. Returns what ends that. */
  watch?: (replace: (spec: ConfirmSpec) => void) => () => void;
}

export interface AlertSpec {
  title: string;
  description?: string;
  confirmLabel?: string;
}

/** A question that is waiting for its answer. */
export interface OpenConfirm {
  id: number;
  spec: ConfirmSpec;
  answer: (isConfirmed: boolean) => void;
}

let lastId = 0;

/** The first one is on screen. */
export const questions = createCell<readonly OpenConfirm[]>([], { name: 'app-kit.questions' });

/** True when the user confirms. */
export function confirmDialog(spec: ConfirmSpec): Promise<boolean> {
  if (spec.declineWhenBusy && questions.get().length > 0) return Promise.resolve(false);
  return new Promise((answer) => questions.update((waiting) => [...waiting, { id: ++lastId, spec, answer }]));
}

/** What a question was about, and how its action has failed after the user had left it. */
export interface LateFailure {
  id: number;
  title: string;
  failure: string;
}

export const lateFailures = createCell<readonly LateFailure[]>([], { name: 'app-kit.late-failures' });
const asked = createStaleGuard();

/** Returns a function that tells of a late failure, unless the user who is asked now has gone by then. */
export function lateFailureTeller(): (failure: Omit<LateFailure, 'id'>) => void {
  const haveLeft = asked.watch();
  return (failure) => {
    if (!haveLeft()) lateFailures.update((all) => [...all, { id: ++lastId, ...failure }]);
  };
}

export const forgetFailure = (id: number): void =>
  lateFailures.update((all) => all.filter((other) => other.id !== id));

/** Answers all questions with no, once the user who was asked has gone. */
export function declineQuestions(): void {
  asked.invalidate();
  lateFailures.set([]);
  const declined = questions.get();
  questions.set([]);
  for (const { answer } of declined) answer(false);
}

export const forget = (question: OpenConfirm): void =>
  questions.update((waiting) => waiting.filter((other) => other !== question));
