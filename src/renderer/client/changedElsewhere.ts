import type { MessageId } from '../../foundation/messages/defineMessages.ts';
import { ClientError } from '../../foundation/resources/clientFailure.ts';
import { texts } from '../platform/messages/activeCatalog.ts';

const CODE = 'client/changed-elsewhere';

/** Refuses to write over what the user hasn't seen. `detail` says what they can do. */
export const changedElsewhere = (detail: MessageId): ClientError =>
  new ClientError({
    code: CODE,
    boundary: 'client',
    retry: null,
    display: { title: CODE, detail: texts.get().say(detail) },
  });

/** What such a refusal says. Null for any other failure. */
export const changedElsewhereText = (error: unknown): string | null =>
  error instanceof ClientError && error.failure.code === CODE
    ? (error.failure.display?.detail ?? null)
    : null;
