import type { ActionCreatorsMapObject } from '@reduxjs/toolkit';
import { bindActionCreators } from '@reduxjs/toolkit';
import { useMemo, useRef } from 'react';
import { useDispatch } from 'react-redux';

/** The action creators of the first drawing, bound to the nearest store; each keeps its creator's own fields (type, matchers). */
export function useActions<Actions extends ActionCreatorsMapObject>(actions: Actions): Actions {
  const dispatch = useDispatch();
  const first = useRef(actions).current;
  return useMemo(() => {
    const bound = bindActionCreators(first, dispatch);
    const entries = Object.entries(bound).map(([name, call]) => [name, Object.assign(call, first[name])]);
    return Object.fromEntries(entries) as Actions;
  }, [dispatch, first]);
}
