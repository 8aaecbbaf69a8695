import { defineComponent, markRaw } from 'vue'
import { loadable, type Loadable } from '@/components/kolt-loadable/loadable'
import { quiet, type ApiCallOptions } from '@/http/endpoints'
import { undefinedIfRefused } from '@/http/envelope'
import type { IdentityRecord, OrgTreeNode } from '@/http/groups/org'
import { Directory, type PickerKind, type PickerNode, type PickerPerson, type PickerRecord } from './directory'
import { toPickerRecord, sortByKind, partitionsOf, type PickerParams } from './selection'

const trees = {
  staff: ['getDepTree', 'getPostTree'],
  department: ['getDepTree'],
  post: ['getPostTree'],
  struct: ['getUnitTree'],
} as const

/** Loads what can be selected: the trees, the persons of a level and the earlier selection. */
export const organisationMixin = defineComponent({
  data: () => ({
    /** Loads what the picker needs to open. */
    initialLoad: undefined as Loadable<void> | undefined,
    isRefused: false,
    param: {} as PickerParams,
    kind: 'staff' as PickerKind,
    directory: markRaw(new Directory('staff')),
    /** The top nodes of the trees, in the order of the requests. */
    tops: markRaw([] as PickerNode[][]),
    flowPersons: markRaw([] as PickerPerson[]),
    /** Undefined until the recently selected persons are loaded. */
    recent: undefined as PickerRecord[] | undefined,
    chosen: markRaw([] as PickerRecord[]),
    /** Of the persons of a node, by its id. */
    loadStateById: {} as Record<string, 'loading' | 'done' | 'failed'>,
  }),
  computed: {
    unitId(): string {
      return this.param.orgIdentityId || this.vCurrentUnit.id || ''
    },
    /** A picker that opens soon after uses the cached responses. */
    cacheOptions(): ApiCallOptions {
      return { ...quiet, cache: 'memory', cacheSuffix: this.vUserInfo.accountId }
    },
    recentType(): string {
      return this.kind === 'struct' ? 'organization' : this.kind
    },
  },
  methods: {
    async start(param: PickerParams) {
      this.param = param
      this.kind = param.selectType || 'staff'
      this.$page.access.systemid = param.systemId
      if (param.systemId === 'raruzovezer' || !this.unitId || param.fromPage === 'outer_chain') return void (this.isRefused = true)
      this.initialLoad = loadable(this.loadAll)
      await this.initialLoad.load()
    },
    async loadAll() {
      const { param, kind, unitId } = this
      const { org } = this.$d.api
      // Ids that come from JSON text can be numbers.
      const earlierRecords = (param.chosen ?? []).map((it) => toPickerRecord({ ...it, sourceId: String(it.sourceId) }, kind))
      const directory = markRaw(new Directory(kind))
      const partitions = partitionsOf(param.resourceType, kind)
      const recents = partitions === '外部资源' ? undefined : this.loadRecents()
      const loadTree = (name: (typeof trees)[PickerKind][number]) =>
        org[name]<OrgTreeNode[]>({ partitions, version: 'v2' }, [unitId], this.cacheOptions)
      const [answers, flowPersons, persons] = await Promise.all([
        // The second tree may be refused: persons can also be found by department.
        Promise.all(trees[kind].map((name, i) => (i ? undefinedIfRefused(loadTree(name)) : loadTree(name)))),
        this.loadFlowPersons(),
        this.loadIdentities(earlierRecords.filter((it) => it.kind === 'staff').map(({ id }) => id)),
      ])
      const tops = answers.map((answer) => directory.addTree(answer))
      const addOffered = (found: IdentityRecord[]) => directory.addPersons(found.filter((person) => directory.isOffered(person)))
      addOffered(persons)
      const showRecents = async () => {
        const [ids, found] = (await recents) ?? [[], []]
        addOffered(found)
        this.recent = markRaw(sortByKind(ids.map((id) => directory.find(id)).filter((it) => it !== undefined)))
      }
      // Persons can be found without the recent ones. Above other lists, late ones would move the row that the user is about to tap.
      const recentsShown = showRecents()
      if (kind !== 'staff') await recentsShown
      this.directory = directory
      this.tops = markRaw(tops)
      this.flowPersons = markRaw(directory.addPersons(flowPersons))
      this.chosen = markRaw(sortByKind(earlierRecords.map((it) => directory.find(it.id) ?? it).filter(({ name }) => name)))
    },
    async loadFlowPersons(): Promise<IdentityRecord[]> {
      const { id, instanceId } = this.param.flow ?? {}
      if (this.kind !== 'staff' || !id) return []
      return this.$d.api.org.getFlowPersons({}, [id, instanceId], quiet).catch(() => [])
    },
    async loadIdentities(ids: string[]): Promise<IdentityRecord[]> {
      if (!ids.length) return []
      return (await this.$d.api.org.person.getIdentityInfo({}, [ids.join()], this.cacheOptions).catch(() => [])) ?? []
    },
    /** The recently selected ids, and the persons among them. */
    async loadRecents(): Promise<[ids: string[], persons: IdentityRecord[]]> {
      const recents = await this.$d.api.org.getRecents({ type: this.recentType }, [], quiet).catch(() => [])
      const isPerson = (it: (typeof recents)[number]) => this.kind === 'staff' && (typeof it !== 'object' || it.type === 'person')
      const offered = recents.filter((it) => typeof it !== 'object' || it.type === 'person' || this.param.mix)
      const idsOf = (list: typeof recents) => [...new Set(list.map((it) => (typeof it === 'object' ? it.sourceId : String(it))))]
      return [idsOf(offered), await this.loadIdentities(idsOf(offered.filter(isPerson)))]
    },
    /** `tree`: the one to which the node belongs. */
    async loadPersons({ id, unitId, loadsPersonsBy }: PickerNode, tree: 'department' | 'post') {
      if (this.kind !== 'staff' || !loadsPersonsBy || ['loading', 'done'].includes(this.loadStateById[id] ?? '')) return
      const { org } = this.$d.api
      const { directory } = this
      this.loadStateById[id] = 'loading'
      try {
        const answer = await (loadsPersonsBy === 'unit'
          ? org.getPersonLitByUnit({ unitId, pageSize: 50000, page: 1, version: 'v2' }, [], quiet)
          : org.getPersonLitByStructId(
              { unitId, subtype: `${tree}_member`, structId: id, pageSize: 500, page: 1, version: 'v2' },
              [],
              quiet,
            ))
        directory.addPersons(answer?.records, id)
        this.loadStateById[id] = 'done'
      } catch (failure) {
        console.warn('The persons of a level were not loaded', failure)
        this.loadStateById[id] = 'failed'
      }
    },
  },
})
