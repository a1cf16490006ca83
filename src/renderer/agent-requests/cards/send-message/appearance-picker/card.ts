import { declareTranscriptCard } from '../../../../platform/navigation/declareTranscriptCard.ts';

export default declareTranscriptCard({ placeholderHeight: 406, frame: 'message' });
