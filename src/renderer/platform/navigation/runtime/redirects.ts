/** The redirect with this number is refused: by then, views send the user around in a circle. */
export const REDIRECT_LIMIT = 5;

export class RedirectLimitError extends Error {
  override readonly name = 'RedirectLimitError';

  constructor() {
    super(`redirected ${REDIRECT_LIMIT} times in a row`);
  }
}
