export { getRegistrationRegion } from './countries.ts';
export { $email, register } from './model.ts';
export { Registration } from './Registration.tsx';
