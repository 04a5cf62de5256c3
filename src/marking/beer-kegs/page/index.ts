export { isBeerKzEnabledForKz } from '#maintenance/flags/page/beer-kz.ts';
export { beerKegsDao } from '../keg-dao.ts';
export { createKeg } from './create-keg.ts';
export { AddAssortmentDispensing } from './dispensing/AddAssortmentDispensing.tsx';
export { EditAssortmentDispensing } from './dispensing/EditAssortmentDispensing.tsx';
export { KegList } from './dispensing/KegList.tsx';
export { BeerKegsPageWrapper, reportUnavailableSale } from './screens/BeerKegsPageWrapper.tsx';
export { CreateKeg } from './screens/CreateKeg.tsx';
