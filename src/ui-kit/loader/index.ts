export { Loader } from './Loader.tsx';
