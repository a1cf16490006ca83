import type { EntrypointViewProps } from '../../../../platform/navigation/catalog/entrypoint.ts';
import { useNavigation } from '../../../../platform/navigation/views/NavigationProvider.tsx';
import { TemplateImport, type TemplateImportParams } from '../../../templates/import/TemplateImport.tsx';

export default function TemplateImportView({ link }: EntrypointViewProps<TemplateImportParams>) {
  const navigation = useNavigation();
  const { params } = link;
  return (
    params && (
      <TemplateImport
        key={params.shareId}
        {...params}
        onClose={() => navigation.pop('overlay')}
        onCloseGone={() => navigation.forget(link)}
      />
    )
  );
}
