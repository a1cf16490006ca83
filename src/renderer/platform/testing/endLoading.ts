import { afterAll, vi } from 'vitest';

// What a view began to load breaks off with its test file, and stays broken for the next one, which shares the modules.
afterAll(() => vi.dynamicImportSettled());
