export { AssortmentMiniature } from './AssortmentMiniature.tsx';
export { LoadableImage } from './LoadableImage.tsx';
