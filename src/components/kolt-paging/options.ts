const texts = {
  zh: {
    pull: '下拉刷新',
    release: '释放更新',
    refreshing: '加载中 ...',
    refreshed: '加载成功',
    refreshFailed: '加载失败',
    loading: '加载中 ...',
    noMore: '-- 没有更多了 --',
    empty: '~ 空空如也 ~',
  },
  en: {
    pull: 'drop down refresh',
    release: 'release updates',
    refreshing: 'loading ...',
    refreshed: 'loaded successfully',
    refreshFailed: 'loading failed',
    loading: 'loading ...',
    noMore: '-- 没有更多了 --',
    empty: '~ absolutely empty ~',
  },
}

/** The defaults of all paged lists. */
export const listPagingOptions = {
  /** Pulling down more than this many px refreshes. */
  down: { offset: 80 },
  /** The next page loads this many px before the end. */
  up: { offset: 150, toTop: { offset: 1000 } },
  texts: texts.zh as (typeof texts)[keyof typeof texts],
}
