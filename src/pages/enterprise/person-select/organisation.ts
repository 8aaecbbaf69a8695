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

/** Loads what can be chosen: the trees, the persons of a level, what was chosen before. */
export const organisationMixin = defineComponent({
  data: () => ({
    /** Whether what can be chosen is there. */
    initialLoad: undefined as Loadable<void> | undefined,
    isRefused: false,
    param: {} as PickerParams,
    kind: 'staff' as PickerKind,
    directory: markRaw(new Directory('staff')),
    /** The tops of the trees, in the order in which they are asked for. */
    tops: markRaw([] as PickerNode[][]),
    flowPersons: markRaw([] as PickerPerson[]),
    /** Missing while persons that were chosen lately are looked up. */
    recent: undefined as PickerRecord[] | undefined,
    chosen: markRaw([] as PickerRecord[]),
    /** How far the persons of a level are. */
    loadStateById: {} as Record<string, 'loading' | 'done' | 'failed'>,
  }),
  computed: {
    unitId(): string {
      return this.param.orgIdentityId || this.vCurrentUnit.id || ''
    },
    /** The next one who chooses soon after need not wait for it. */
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
      // What was chosen before may come from JSON text.
      const earlierRecords = (param.chosen ?? []).map((it) => toPickerRecord({ ...it, sourceId: String(it.sourceId) }, kind))
      const directory = markRaw(new Directory(kind))
      const partitions = partitionsOf(param.resourceType, kind)
      const recents = partitions === '外部资源' ? undefined : this.loadRecents()
      const loadTree = (name: (typeof trees)[PickerKind][number]) =>
        org[name]<OrgTreeNode[]>({ partitions, version: 'v2' }, [unitId], this.cacheOptions)
      const [answers, flowPersons, persons] = await Promise.all([
        // Persons are found by their departments alone, too.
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
      // Persons are also found without them; above other lists they would move what somebody is about to tap.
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
    /** What was chosen lately, and who the persons among it are. */
    async loadRecents(): Promise<[ids: string[], persons: IdentityRecord[]]> {
      const recents = await this.$d.api.org.getRecents({ type: this.recentType }, [], quiet).catch(() => [])
      const isPerson = (it: (typeof recents)[number]) => this.kind === 'staff' && (typeof it !== 'object' || it.type === 'person')
      const offered = recents.filter((it) => typeof it !== 'object' || it.type === 'person' || this.param.mix)
      const idsOf = (list: typeof recents) => [...new Set(list.map((it) => (typeof it === 'object' ? it.sourceId : String(it))))]
      return [idsOf(offered), await this.loadIdentities(idsOf(offered.filter(isPerson)))]
    },
    /** `tree` is the one in which the level stands. */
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
