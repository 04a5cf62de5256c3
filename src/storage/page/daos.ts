/*
 * Builds the goods and counterparty DAOs over the same database bus client.
 */
import { AssortmentDao } from '../assortment-dao.ts';
import { CounterpartyDao } from '../counterparty-dao.ts';
import { dbBusClient } from './client.ts';

export const goods = new AssortmentDao(dbBusClient);
export const buyers = new CounterpartyDao(dbBusClient);
