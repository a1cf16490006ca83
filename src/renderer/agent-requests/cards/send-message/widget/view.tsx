export { WidgetEntry as default } from '../../../widget/WidgetEntry.tsx';
