export { isBeerKzEnabledForKz } from '#maintenance/flags/page/beer-kz.ts';
export { beerKegsDao } from '../keg-dao.ts';
export { createKeg } from './create-keg.ts';
export { BeerKegsPageWrapper } from './screens/BeerKegsPageWrapper.tsx';
export { CreateKeg } from './screens/CreateKeg.tsx';
