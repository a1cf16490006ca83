export { LabelerQuestionCard as default } from '../../../entry-views/labeler/LabelerQuestionCard.tsx';
