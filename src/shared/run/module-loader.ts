type ModuleLoader = (name: string) => unknown;

/** Loads modules of the system by their names, for code that needs them only where there is a system. */
export function getModuleLoader(requestingModule?: { require?: ModuleLoader }): ModuleLoader {
  const scope = globalThis as { process?: { getBuiltinModule?: ModuleLoader }; require?: ModuleLoader };
  const load = requestingModule?.require ?? scope.process?.getBuiltinModule ?? scope.require;
  if (!load) throw new Error('Загрузчик модулей недоступен в этой среде выполнения');
  return load;
}
