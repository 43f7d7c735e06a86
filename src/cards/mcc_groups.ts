import type { ZelCardMccGroup } from '../core/records/zel_card'
import { saveJSONInLocalStorage } from '../core/storage'
import { storedRecord } from '../core/stored_record'

const localStorageKey = 'mcc_groups'

/** The families of merchants, as each card platform defines them; read for every row of a card's movements. */
export const getMccGroups = (): ZelCardMccGroup[] => storedRecord<ZelCardMccGroup[]>(localStorageKey, [])

export const storeMccGroups = (groups: ZelCardMccGroup[]): void => saveJSONInLocalStorage(groups, localStorageKey)
