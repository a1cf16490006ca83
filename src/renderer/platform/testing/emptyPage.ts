import { afterAll } from 'vitest';

// Test files share their page, and the next one may look for the first button there is.
afterAll(() => globalThis.document?.body.replaceChildren());
