export { InputGroup } from './InputGroup.tsx';
