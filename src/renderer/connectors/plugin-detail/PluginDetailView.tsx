import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import type { PluginDetailViewProps } from './pluginDetailProps.ts';

/** The page of one entry of the marketplace. */
export const PluginDetailView = ({ entry }: PluginDetailViewProps) => (
  <div className="tamb-plugins-detail">
    <KitText as="h1" level="heading2" data-detail-hero-title>
      {entry.displayName}
    </KitText>
    <KitText as="p">{entry.description}</KitText>
  </div>
);
