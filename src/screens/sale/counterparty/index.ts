export { Bonus, CreateCounterpartyContainer } from './containers.tsx';
