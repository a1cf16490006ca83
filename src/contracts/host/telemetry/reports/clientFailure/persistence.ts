import { REPORTED_ERRNO_NAMES } from '../../../../../foundation/errors/errnoNames.ts';
import { isKeyOf, isUnknownRecord } from '../../../../../foundation/validate/records.ts';
import { PERSISTED_SLICES, type PersistedSliceName } from '../../../persistedSlices.ts';
import { report, variants } from '../../reportShape.ts';
import { absent, atLeast0, member, optional } from '../../rules.ts';

const errorWith =
  <const Code extends string>(code: Code) =>
  (value: unknown): value is { readonly code: Code; readonly errno?: string } =>
    isUnknownRecord(value) && value.code === code;

const corruptError = errorWith('TAMB-E0700');
const fullError = errorWith('TAMB-E0702');

const isIoError = errorWith('TAMB-E0701');
const isErrno = optional(member([...REPORTED_ERRNO_NAMES, 'E_OTHER']));
const ioError: typeof isIoError = (value): value is never => isIoError(value) && isErrno(value.errno);

const entry = {
  slice: (value: unknown): value is PersistedSliceName => isKeyOf(PERSISTED_SLICES, value),
  bytes: optional(atLeast0),
};

export const clientPersistence = variants('op', {
  load: variants('outcome', {
    ok: report({ ...entry, error: absent }),
    corrupt: report({ ...entry, error: corruptError }),
    io_error: report({ ...entry, error: ioError }),
  }),
  persist: variants('outcome', {
    quota: report({ ...entry, error: fullError }),
    io_error: report({ ...entry, error: ioError }),
  }),
  writeback: variants('outcome', {
    ok: report({ ...entry, bytes: absent, error: absent }),
  }),
});
