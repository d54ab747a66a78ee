# make play                a server, a client and a battle, on this machine
# make test                all tests
# make test ONLY='Price*'  some of them
# make edits               tests the hot reload with some thirty changes to a copy of the sources
# make bench               benchmarks, as ratios within one run
# make phone               compiles the layer with clang and libc++, as for phones
# make build               the program kx; a running server loads the new code with rl()
# Each installs missing packages (packages.txt), builds in build/ and runs.

BUILD := build
CMAKE_FLAGS :=
ONLY := *-*.DISABLED_*
TARGETS := game  # always built: an older program can't use a newer library
BUILT := kx  # what the build ends with
# The default Boost of Debian 12 is too old.
BOOST := $(if $(shell grep bookworm /etc/os-release),1.81)
PACKAGES := $(shell cat packages.txt) libboost$(BOOST)-dev libboost-json$(BOOST)-dev
# On one core, Ninja would start two compilers, for which 2 GB of memory may be too little.
export CMAKE_BUILD_PARALLEL_LEVEL ?= $(shell nproc)

.PHONY: play test edits bench phone build clean
.NOTPARALLEL:  # each goal builds with its own settings, one after the other

play:
	@$(build)
	@$(BUILD)/kx play

test edits: TARGETS += kx_tests
test edits: BUILT := kx_tests
test:
	@$(build)
	@tests/run $(BUILD)/kx_tests '$(ONLY)'

edits:
	@$(build)
	@$(BUILD)/kx_tests --gtest_brief=1 --gtest_also_run_disabled_tests --gtest_filter='Edits*'

bench: TARGETS += kx_bench
bench: BUILT := kx_bench
bench:
	@$(build)
	@$(BUILD)/kx_bench

phone: BUILD := build-phone
phone: CMAKE_FLAGS := -D CMAKE_CXX_COMPILER=clang++-19 -D CMAKE_CXX_FLAGS=-stdlib=libc++ -D BUILD_SHARED_LIBS=OFF
phone: TARGETS := kx_layer kx_host
phone: BUILT := libhost.a
phone: PACKAGES += clang-19 libc++-19-dev libc++abi-19-dev
phone build:
	@$(build)

define build
missing=$$(for name in $(PACKAGES); do \
  dpkg-query -W -f '$${db:Status-Status}' $$name 2> /dev/null | grep -q ^installed || echo $$name; done); \
if [ -n "$$missing" ]; then \
  echo "Installing" $$missing; \
  sudo=$$(test $$(id -u) = 0 || echo sudo); \
  $$sudo apt-get update -qq && \
  DEBIAN_FRONTEND=noninteractive $$sudo apt-get install -y -qq --no-install-recommends $$missing > /dev/null; fi
test -e $(BUILD)/$(BUILT) || echo "Building. The first time takes some minutes."
cmake -S . -B $(BUILD) -G Ninja -D CMAKE_COMPILE_WARNING_AS_ERROR=ON $(CMAKE_FLAGS) > $(BUILD).log || \
  { cat $(BUILD).log; exit 1; }
cmake --build $(BUILD) $(filter -j%,$(MAKEFLAGS)) --target $(TARGETS) > $(BUILD).log || { cat $(BUILD).log; exit 1; }
endef

clean:
	rm -rf $(BUILD) $(BUILD).log
