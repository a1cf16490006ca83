import { shareId } from '../../../../../contracts/coordinator/methods/templates.ts';
import { TEMPLATE_IMPORT_ENTRIES } from '../../../../../foundation/deeplink/templateLinks.ts';
import { choice } from '../../../../../foundation/validate/namedValidators.ts';
import { rpcObject } from '../../../../../foundation/validate/rpcValidator.ts';
import type { Client } from '../../../../client/client.ts';
import { declareEntrypoint } from '../../../../platform/navigation/declareEntrypoint.ts';
import type { TemplateImportParams } from '../../../templates/import/TemplateImport.tsx';

export default declareEntrypoint<TemplateImportParams>({
  params: rpcObject({ shareId, importEntry: choice(...TEMPLATE_IMPORT_ENTRIES) }),
  availability: ({ auth }: Client) => auth.snapshots.get().status.kind === 'logged-in',
  viewBoundary: 'home',
});
