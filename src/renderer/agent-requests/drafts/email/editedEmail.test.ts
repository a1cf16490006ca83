import { expect, test } from 'vitest';
import type { PostedDraftOf } from '../../../client/entries/draftEntry.ts';
import { editedEmail } from './editedEmail.ts';

test('a domain that could pass for another is also given in Punycode', () => {
  const posted: PostedDraftOf<'email-draft'> = {
    type: 'email-draft',
    draft: { from: 'me@a.test', to: ['rhys@exаmple.test', 'bo@example.test'], subject: '', body: '' },
    route: {},
    replyTo: undefined,
  };
  const edits = { cc: '"Müller, Jo" <jo@müller.test>; "Zoë" <zoe@a.test>' };
  expect(editedEmail(posted, edits, { signatureRemovable: false })).toMatchObject({
    serverAddresses: { to: ['rhys@xn--exmple-4nf.test'], cc: ['jo@xn--mller-kva.test'] },
  });
});
