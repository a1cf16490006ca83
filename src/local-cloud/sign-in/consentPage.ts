import { escapeMarkup } from '../../foundation/escapeMarkup.ts';
import { formFromFragment, page } from './loginPage.ts';

export interface ConsentPage {
  title: string;
  lead: string;
  /** The labels of the buttons, by the value that each sends as `answer`. The first is the main one. */
  answers: Record<string, string>;
  /** Comes from the address's fragment when left out. */
  state?: string;
}

/** A page on which another service asks its user something about the app. */
export function consentPage({ title, lead, answers, state }: ConsentPage): string {
  const buttons = Object.entries(answers)
    .map(
      ([value, label]) =>
        `<button name="answer" value="${escapeMarkup(value)}">${escapeMarkup(label)}</button>`,
    )
    .join('\n      ');
  const form = state
    ? `<form method="post">
      <input type="hidden" name="state" value="${escapeMarkup(state)}">
      ${buttons}
    </form>`
    : formFromFragment('state', buttons);
  return page({ title: escapeMarkup(title), lead: escapeMarkup(lead), form });
}

export const expiredPage = (): string =>
  page({ title: 'This link has expired', lead: 'Go back to Orvo Bot and try again.' });
