/** Names an entity by the service's kind of id, its uuid and its type name, in one text. */
export type EntityId = string & { readonly __text: 'entity-id' };

/** `idType` "sync": the service knows the entity under its synchronisation id, else under its own. */
export function createId(idType: string, uuid: string, entityTypeName: string): EntityId {
  return `${idType === 'sync' ? 'S' : 'M'}_${uuid}_${entityTypeName}` as EntityId;
}

/** Cuts by position: a type name may hold underscores. */
export function parseId(id: string) {
  return { tag: id[0], uuid: id.slice(2, 38), entityTypeName: id.slice(39) };
}
