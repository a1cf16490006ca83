export { TemplateShareEntry as default } from '../../../templates/TemplateShareCard.tsx';
